/*
 * Registers the factories for album pages and for picture files, which share one editing widget.
 * It also hands the album services the functions that list, copy and rewrite what page files refer
 * to.
 */
#include "pageeditor/pagetypes.h"

#include "album/albumservices.h"
#include "album/mediatypes.h"
#include "flp/flpcopying.h"
#include "pageeditor/cflppgwidget.h"
#include "pageeditor/cpwflp.h"

QString CpfFlp::GetSupportedMime() const
{
    return PageMediaType;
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
    // The cast relies on the widget coming from CreateWidget(), which makes nothing but CpwFlp;
    // CpfImage inherits both methods.
    return new CFlpPgWidget(static_cast<CpwFlp *>(pageWidget));
}

QString CpfImage::GetSupportedExtensions() const
{
    return QStringLiteral(".bmp,.jpg,.jpeg,.png");
}

void FlpInitialization()
{
    RegisterFactory(std::make_unique<CpfFlp>());
    albumServices().filesOfPage = &ReadPageFiles;
    albumServices().copyPageFile = [](const QString &source, const QString &target,
                                      const NewReference &newName, const NewReference &newLink) {
        return CopyPageText(source, target, newName, newLink);
    };
    albumServices().followMoves = &CpwFlp::FollowMoves;
}

void ImageInitialization()
{
    RegisterFactory(std::make_unique<CpfImage>());
}
