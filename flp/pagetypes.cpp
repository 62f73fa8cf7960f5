/*
 * Names the MIME type and extensions by which page files are known, and pairs each page widget
 * with its editing layer.
 */
#include "flp/pagetypes.h"

#include "flp/cflppgwidget.h"
#include "flp/cpwflp.h"

QString CpfFlp::GetSupportedMime() const
{
    return QStringLiteral("application/x-flp");
}

QString CpfFlp::GetSupportedExtensions() const
{
    return QStringLiteral(".flp");
}

CPageWidget *CpfFlp::CreateWidget(CP *agent, int, int, int)
{
    return new CpwFlp(agent);
}

CPgWidget *CpfFlp::CreatePgWidget(CPageWidget *pageWidget)
{
    // The cast is unchecked: only a CpwFlp, as CreateWidget makes it, may come in.
    return new CFlpPgWidget(static_cast<CpwFlp *>(pageWidget));
}

QString CpfImage::GetSupportedExtensions() const
{
    return QStringLiteral(".bmp,.jpg,.jpeg,.png");
}
