#pragma once

#include "content/crepmenu.h"

#include <QList>

class CIdxWidget;
class CImageConverting;
class CMainFrame;
class CPageWidget;
class QPrinter;

// Carries out the commands on one page or on the selected pages. One per main window, which owns
// it. Besides m_Flipview and m_ActiveWidget the commands use the book view's m_PopupPageWidget and
// CBatch::m_CurSelectedContent. A command that lacks what it works on does nothing.
//
// cprocmenu.cpp         turning to pages, cutting, pasting, selecting
// cprocmenupictures.cpp turning and resizing picture files
// cprocmenupopups.cpp   the menus
// cprocmenuprint.cpp    printing
// cprocmenusettings.cpp Preferences and Page Properties
class CProcMenu final : public CRepMenu
{
    Q_OBJECT
public:
    explicit CProcMenu(CMainFrame *mainFrame);

    // For the pages first to last of the main content; -1: to the last one.
    void Centerfold(bool on, int first, int last);

    void PrintImage(const QString &path); // with a dialog for its place on the paper
    void MoreOptions(int category); // the Preferences, see CMoreOptions

    void fillPageMenu(QMenu *menu, const CP &page) override;
    void fillEntryMenu(QMenu *menu, CIdxEditWidget *page) override;
    void fillBookMenu(QMenu *menu) override;

    void pagesChanged(); // after every change of the album's pages: their labels are drawn anew

    void PreviewPlay() override;
    void Information() override;
    void FlipToFrontCover() override;
    void FlipToBackCover() override;
    void FlipToOverview() override;
    void FlipToContent() override;
    void FlipToFirstPage() override;
    void FlipToIndex() override;
    void CopyPage() override;
    void CopyPaste() override;
    void CutPage() override;
    void CutPaste() override;
    void DeletePage() override;
    void MovePage() override;
    void Left90() override;
    void Right90() override;
    void By180() override;
    void OtherAngle() override;
    void SizeChange() override;
    void PrintPage() override;
    void PrintAllPages() override;
    void BatchSelect() override;
    void BatchDeselect() override;
    void SelectAll() override;
    void DeselectAll() override;
    void CutSelection() override;
    void InsertPage() override;
    void Paste() override;
    void Annotate() override;
    void MultiMediaObject() override;
    void PageProperties() override;
    void Centerfold() override;
    void AutoFlipping() override;
    void Exit() override;

    void repaintIndexPages() const; // on the screen, after the selection has changed

private:
    struct PictureWork;
    static constexpr double AskForAngle = -1;

    void Rotate(double angle); // clockwise
    void changePictures(const QString &pageFileMessage, const PictureWork &work);
    bool changePicture(const QString &file, const PictureWork &work, CImageConverting *progress);

    CIdxWidget *indexWidget() const; // the generated page that a command was opened on
    CPageWidget *popupWidget() const;
    IContent *popupContent() const;
    int popupPage() const;
    void PriPrintPage(int from, int to, QPrinter &printer);
    IContent *mainContent() const;
    void flipTo(IContent *target);
    void cut(const QList<IContent *> &contents);
    void repaintEntry(const IContent *content) const;
    bool removeGeneratedPage(const IContent *page);
    void showFrom(IContent *content, int offset = 0);

    CMainFrame *m_MainFrame;
};
