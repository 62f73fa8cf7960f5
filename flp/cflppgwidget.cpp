/*
 * Hands the page widget on to the base class constructor.
 */
#include "flp/cflppgwidget.h"

#include "flp/cpwflp.h"

CFlpPgWidget::CFlpPgWidget(CpwFlp *page)
    : CPgWidget(page)
{
}

void CFlpPgWidget::ForgetItem(const CItem *) { }
