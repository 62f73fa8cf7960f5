/*
 * Gives a host program one C entry point that shows the viewer and blocks until its event loop
 * ends. Product details and the settings key are set first, because run() reads the product name
 * for the caption. run() then creates the application, fills the shared registries and caches,
 * shows the form, and empties them again once the form is gone.
 */
#include "viewer/window/startmainform.h"

#include "content/cimagecache.h"
#include "content/ipluginpagefactory.h"
#include "Kernel/capp.h"
#include "Kernel/cmaccursor.h"
#include "Kernel/startprogram.h"
#include "platform/termination.h"
#include "System/pictures.h"
#include "viewer/pages/pageablecontentfactory.h"
#include "viewer/settings/attribute.h"
#include "viewer/settings/attributeset.h"
#include "viewer/settings/productinfo.h"
#include "viewer/settings/quorvexregistry.h"
#include "viewer/window/mainform.h"

#include <QWindow>

#include <cstdio>
#include <exception>

namespace
{

constexpr int KeptThumbnails = 4000; // 20 KB each

void run(unsigned long hostWindow, const QString &icon, const QString &album)
{
    // Qt refers to argc and argv for as long as the application lives, so these locals are
    // declared before app and outlive it.
    char name[] = "LVCD";
    char *arguments[] = {name, nullptr};
    int count = 1;
    const auto app = startProgram(count, arguments);
    g_sCaption = TProductInfo::GetProductName();
    QApplication::setWindowIcon(icon.isEmpty() ? QIcon(BuiltInPicture("Application"))
                                               : QIcon(icon));
    TPageableContentFactory::RegisterPageKinds();
    CThumbnailCache::Init(KeptThumbnails);
    TAttribute::Instance().Clear();
    TAttributeSet::Instance().LoadDefaults();
    TAttributeSet::SetWindowFrame(true);

    auto form = std::make_unique<TMainForm>();
    // Without this call windowHandle() below could still be null.
    form->winId(); // makes its native window
    std::unique_ptr<QWindow> host;
    if (hostWindow != 0) {
        host.reset(QWindow::fromWinId(hostWindow));
        form->windowHandle()->setTransientParent(host.get());
    }
    form->show();
    form->openLater(album);
    app->exec();

    CApplication::m_app->EndLoadScheduler(); // nothing may load while the window goes
    // Destroyed by hand so that the form goes before the page factory and caches are torn down,
    // and while app still exists.
    form.reset();
    UnRegisterPageFactory();
    CThumbnailCache::clear();
    CImageCache::clear();
    CMacCursor::UnsetCursor();
}

} // namespace

extern "C" __attribute__((visibility("default"))) void
StartMainForm(unsigned long hostWindow, const char *icon, const char *productName,
              const char *edition, const char *version, const char *info, const char *albumPath)
try {
    const QString product = QString::fromUtf8(productName);
    const QString versionText = QString::fromUtf8(version);
    TProductInfo::SetInfo(product, QString::fromUtf8(edition), versionText,
                          QString::fromUtf8(info));
    const QString major = versionText.section(u'.', 0, 0);
    // With name and edition "Photo/Web Pro" and version "3.2.1" the key is "Photo_Web Pro 3"; with
    // an empty version, trimmed() drops the trailing space.
    TQuorvexRegistry::SetProductKey(
        (TProductInfo::GetNameAndEdition() + u' ' + major).trimmed().replace(u'/', u'_'));
    // A null icon becomes an empty QString, which makes run() choose the built-in picture.
    run(hostWindow, QString::fromUtf8(icon), QString::fromUtf8(albumPath));
    passOnTermination();
} catch (const std::exception &error) {
    std::fprintf(stderr, "LVCD: %s\n", error.what()); // the host program goes on
}
