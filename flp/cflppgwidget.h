#pragma once

#include "content/cpgwidget.h"

class CItem;
class CpwFlp;

// The editing layer over a shown page. Its page widget keeps the items and the page's picture.
class CFlpPgWidget final : public CPgWidget
{
    Q_OBJECT
public:
    explicit CFlpPgWidget(CpwFlp *page);

    // An item is about to leave the page (null: all of them): selection, drag and annotation
    // edit must not point to it any more.
    void ForgetItem(const CItem *item);
};
