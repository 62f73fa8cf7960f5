/*
 * Fills a tree with folders and opf files, one level at a time. Choosing a location replaces the
 * whole tree by one root item and expands it; the expansion signal leads to readFolder, as it does
 * for deeper folders. Each item carries its full path and whether it is an album, and selection
 * and dragging work from these and not from the text shown.
 */
#include "cdbuilder/window/directoryview.h"

#include "platform/volumes.h"
#include "System/pictures.h"

#include <QDir>
#include <QFileInfo>
#include <QMimeData>
#include <QUrl>

namespace cdbuilder
{

namespace
{

constexpr int PathRole = Qt::UserRole;
constexpr int IsAlbumRole = Qt::UserRole + 1;

// Whole paths are compared, so /usr is hidden but /home/usr is not.
bool isSystemFolder(const QString &path)
{
    return QStringList {"/bin", "/lib", "/sbin", "/usr"}.contains(path);
}

} // namespace

DirectoryView::DirectoryView(QWidget *parent)
    : QTreeWidget(parent)
    , m_folderIcon(BuiltInPicture("SmallFolder"))
    , m_albumIcon(BuiltInPicture("SmallAlbum"))
{
    setObjectName("Directory List");
    setHeaderLabel(tr("Name"));
    setDragEnabled(true);
    connect(this, &QTreeWidget::itemExpanded, this, &DirectoryView::readFolder);
}

void DirectoryView::showLocation(const QString &folder)
{
    clear();
    const QString text = folder == u"/" ? tr("Hard Disk")
        : folder == VolumesFolder()     ? tr("Volumes")
                                        : folder;
    QTreeWidgetItem *root = makeItem(folder, text, true);
    addTopLevelItem(root);
    // This must follow addTopLevelItem: an item outside a tree cannot be expanded, and no signal
    // would start the reading.
    root->setExpanded(true);
}

QString DirectoryView::getSelectedOpf() const
{
    const QList<QTreeWidgetItem *> items = selectedItems();
    const bool isAlbum = !items.isEmpty() && items.first()->data(0, IsAlbumRole).toBool();
    return isAlbum ? items.first()->data(0, PathRole).toString() : QString();
}

QTreeWidgetItem *DirectoryView::makeItem(const QString &path, const QString &text,
                                         bool isFolder) const
{
    auto *item = new QTreeWidgetItem({text});
    item->setIcon(0, isFolder ? m_folderIcon : m_albumIcon);
    item->setData(0, PathRole, path);
    item->setData(0, IsAlbumRole, !isFolder);
    // The arrow has to show before the children are known, or the user could not open the folder.
    if (isFolder)
        item->setChildIndicatorPolicy(QTreeWidgetItem::ShowIndicator);
    return item;
}

void DirectoryView::readFolder(QTreeWidgetItem *item) const
{
    // Rows that are there are kept. An empty folder has none and is read again at each opening.
    if (item->childCount() > 0)
        return;
    const QDir folder(item->data(0, PathRole).toString());
    if (!folder.isReadable()) {
        item->setChildIndicatorPolicy(QTreeWidgetItem::DontShowIndicator);
        item->setExpanded(false);
        return;
    }
    QList<QTreeWidgetItem *> entries;
    for (const QFileInfo &entry : folder.entryInfoList(QDir::AllEntries | QDir::NoDotAndDotDot,
                                                       QDir::Name | QDir::IgnoreCase)) {
        const bool isFolder = entry.isDir();
        // Leaving out linked folders also keeps a link to a parent from nesting without end. A
        // folder named x.opf still counts as a folder.
        const bool isShown = isFolder
            ? !entry.isSymLink() && !isSystemFolder(entry.absoluteFilePath())
            : entry.suffix().compare("opf", Qt::CaseInsensitive) == 0;
        if (isShown)
            entries << makeItem(entry.absoluteFilePath(), entry.fileName(), isFolder);
    }
    item->addChildren(entries);
}

QMimeData *DirectoryView::mimeData(const QList<QTreeWidgetItem *> &items) const
{
    const QString path = items.isEmpty() ? QString() : items.first()->data(0, PathRole).toString();
    // An empty path does not exist either, so this also covers an empty list.
    if (!QFileInfo::exists(path))
        return nullptr; // nothing is dragged
    auto *data = new QMimeData;
    data->setUrls({QUrl::fromLocalFile(path)});
    return data;
}

} // namespace cdbuilder
