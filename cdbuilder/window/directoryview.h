#pragma once

#include <QTreeWidget>

namespace cdbuilder
{

// The folders of one location, with the albums in them. A folder is read when it is opened for the
// first time; later changes on the disk are seen when the location is chosen again. Albums can be
// dragged out, to any program.
class DirectoryView final : public QTreeWidget
{
    Q_OBJECT
public:
    explicit DirectoryView(QWidget *parent);

    void showLocation(const QString &folder);
    QString getSelectedOpf() const; // the path of the selected album, or empty

protected:
    QMimeData *mimeData(const QList<QTreeWidgetItem *> &items) const override;
    Qt::DropActions supportedDropActions() const override { return Qt::CopyAction; }

private:
    QTreeWidgetItem *makeItem(const QString &path, const QString &text, bool isFolder) const;
    void readFolder(QTreeWidgetItem *item) const;

    const QIcon m_folderIcon;
    const QIcon m_albumIcon;
};

} // namespace cdbuilder
