#pragma once

#include "album/cbooksettings.h"
#include "content/cgeometry.h"
#include "content/cpagebackgroundmgr.h"
#include "Kernel/files.h"

#include <QObject>
#include <QRect>

class CCustomOpf;
class CP;
class IContent;
class IContentUrl;
class QWidget;

// What a view of the album hears of it; the book view implements it.
class ICustomOpfListener
{
public:
    virtual ~ICustomOpfListener() = default;

    virtual void OL_ReleaseContents(CCustomOpf *document) = 0;
    virtual void OL_NewContents(CCustomOpf *document) = 0;
    virtual void OL_ResetContents(CCustomOpf *document) = 0;
    virtual void OL_ViewdocChanged() = 0;
    virtual QRect GetClientRectangle() const = 0;
};

// The album as the book view needs it: the book's settings, its page numbers, and the page
// agent of each page. Page 0 is the front cover; odd pages lie on the left, even ones on the
// right; the page count is always even. Owned by the open-album document. GUI thread only.
class CFlipdoc final : public QObject, public CBookSettings
{
    Q_OBJECT
public:
    static constexpr int LastPage = -9999; // for GetPage

    explicit CFlipdoc(CCustomOpf *document);

    CCustomOpf *document() const { return m_document; }
    void markModified(); // the open album; without one nothing happens

    void AddView(ICustomOpfListener *view); // the first one drives the book's size
    void RemoveView(ICustomOpfListener *view);
    void BroadcastToViews(int changes); // renumbers the pages first

    int pageCount() const { return m_pageCount; }
    int ComputePageIndex(); // renumbers; returns the number of leaves
    IContent *GetContent(int page) const; // null outside the book
    CP *GetPage(int page); // null for an empty page and outside the book
    IContent *GetContentByUrl(const QString &url, int &page) const;
    int GetPageNoOfContent(const IContent *content) const;

    // Renames the file of a page, or of a picture on one, for all that show it; false when the name
    // is refused or taken. It is taken back when the album is closed without being saved.
    bool RenameFile(const QString &path, const QString &newName);
    void undoRenames();
    // The album, also as it was last saved, finds files where they lie now.
    void followMoves(const MovedFiles &files);
    // After these: one message about the files that could not be written meanwhile, if there are.
    void tellUnwrittenFiles(QWidget *parent);

    const CGeometry &geometry() const { return m_geometry; }
    CGeometry ComputeGeometry(int width, int height) const; // with the book's insets
    void OnViewResize(ICustomOpfListener *view, int width, int height, int density = 1);
    bool isActivatingView(const ICustomOpfListener *view) const { return view == m_activatingView; }

    bool standardDirection() const { return m_standardDirection; }
    void SetStandardDirection(bool on); // off: a right-to-left book
    bool liesLeft(int page) const { return (page % 2 != 0) == m_standardDirection; }

    CPageBackgroundMgr &backgrounds() { return m_backgrounds; }
    // The content's own background, or the default for a page with that number.
    std::shared_ptr<CPageBackground> pageBackground(const IContent *content, int page);
    // For a place without a page: the default, unless a colour is set.
    const std::shared_ptr<CPageBackground> &emptyPageBackground(int page) const;
    void setEmptyPageColour(QRgb colour);
    void ResetDefaultBackground();

    bool printing = false; // while set, pages are not renumbered

    // Pages draw their labels again when these differ from what they drew with.
    int pageNumberChanges = 0;
    int fileNameChanges = 0;

private:
    void ResizeByBookFrame(int width, int height);
    int Walk(int first, IContent *content);
    CBackground defaultPageBackground(bool centerfold, bool left) const override;
    void pageBackgroundChanged(bool centerfold, bool left) override;
    void contentFilesChanged() override;
    void albumSaved() override { m_renames.clear(); }

    CCustomOpf *m_document;
    QList<ICustomOpfListener *> m_views;
    ICustomOpfListener *m_activatingView = nullptr;
    int m_pageCount = 0;
    bool m_standardDirection = true;
    CGeometry m_geometry;
    CPageBackgroundMgr m_backgrounds;
    std::shared_ptr<CPageBackground> m_emptyPageBackground; // null: the default

    QList<MovedFile> m_renames; // since the album was opened or saved
    QStringList m_unwrittenFiles; // they look for moved files at the old places
};
