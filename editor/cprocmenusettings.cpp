// Part of CProcMenu: the settings of the open book and of its pages.
#include "editor/cprocmenu.h"

#include "album/icontent.h"
#include "content/ccontent.h"
#include "content/ccustomopf.h"
#include "content/cflipdoc.h"
#include "content/cp.h"
#include "content/cpagewidget.h"
#include "editor/cmainframe.h"
#include "editor/settings/cmoreoptions.h"
#include "editor/settings/cpageproperties.h"
#include "flip/ccustomflipview.h"
#include "flip/cflipobserver.h"

namespace
{

// True when the cover has changed.
bool setCover(IContent *cover, const CBackground &background)
{
    // A null cover stays null through the cast and gives false. Otherwise the cover is written
    // only if the kind or colour, or the texture file, differs.
    auto *const content = static_cast<CContent *>(cover);
    if (!content
        || (content->backgroundKind() == background.kindOrColour
            && content->getResourceFile() == background.texture))
        return false;
    content->setBackground(background.texture, background.tiled, background.kindOrColour);
    return true;
}

// True when one of the papers has changed.
bool setPapers(CFlipdoc &book, const PreferredSettings &settings)
{
    // Each paper is kept twice, as a default of the background manager and in the settings of the
    // book. Both must be written together, or they would disagree about the same paper.
    CPageBackgroundMgr &papers = book.backgrounds();
    const CBackground &left = settings.leftPage;
    const CBackground &right = settings.rightPage;
    const CBackground &centerfold = settings.centerfoldPage;
    // The three comparisons are made before anything is written, so they see the book as it was
    // when the dialog was accepted.
    const bool isLeftNew = !left.isSame(*book.leftPageBackground);
    const bool isRightNew = !right.isSame(*book.rightPageBackground);
    const bool isCenterfoldNew = !centerfold.isSame(*book.centerfoldPageBackground);
    if (isLeftNew) {
        papers.SetDefaultLeftBackground(left.texture, left.tiled, left.kindOrColour);
        book.setPageBackgnd(&left);
    }
    if (isRightNew) {
        papers.SetDefaultRightBackground(right.texture, right.tiled, right.kindOrColour);
        book.setRightPageBackgnd(&right);
    }
    if (isCenterfoldNew) {
        papers.SetDefaultCenterBackground(centerfold.texture, centerfold.tiled,
                                          centerfold.kindOrColour);
        book.setCenterfoldPageBackgnd(&centerfold);
    }
    // By now each changed paper has been applied; the result only tells the caller whether the
    // pages need new thumbnails.
    return isLeftNew || isRightNew || isCenterfoldNew;
}

bool isSame(const CPageInset &first, const CPageInset &second)
{
    return first.top == second.top && first.bottom == second.bottom && first.inner == second.inner
        && first.outer == second.outer;
}

bool isAllBackgroundMusicChanged(const QStringList &first, const QStringList &second)
{
    // Differences in upper and lower case do not count, but order does: "A.mp3, b.mp3" equals
    // "a.mp3, B.mp3", while the same two files swapped are a change. The line break keeps
    // neighbouring names apart.
    return first.join(u'\n').toLower() != second.join(u'\n').toLower();
}

} // namespace

// Puts what the user has changed into the open book.
void CProcMenu::MoreOptions(int category)
{
    m_MainFrame->endAutoFlip(); // which silences the album meanwhile
    CIndexOpf &album = *m_MainFrame->document();
    CMoreOptions dialog(album, category, m_MainFrame);
    // Nothing has been written yet, so cancelling leaves the settings as they were, though
    // automatic flipping stays ended.
    if (dialog.exec() != QDialog::Accepted)
        return;

    // The settings belong to the dialog and vanish with it at the end of this method, so the book
    // must take over their values and not hold on to these addresses.
    const PreferredSettings &settings = dialog.settings();
    CFlipdoc &pages = *album.flipdoc();
    // Both names refer to the same object, so a change through one is seen through the other.
    CBookSettings &book = pages;
    CCustomFlipview *const view = m_MainFrame->bookView();
    setCover(album.frontCover(), settings.frontCover);
    setCover(album.backCover(), settings.backCover);
    if (setPapers(pages, settings)) {
        const IContent *const main = album.GetMainContent();
        for (int i = 0; i < main->getContentCount(); ++i)
            main->getContent(i)->SetContentChange(true); // their thumbnails show the paper
    }
    if (!settings.book.isSame(*book.bookBackground)) {
        view->SetBookBackground(settings.book.texture, settings.book.kindOrColour,
                                settings.book.tiled);
        book.bookBackground->setAttribute(&settings.book);
    }
    // The inset changes the room for the content of the pages, so the view is laid out anew, but
    // only when a margin really differs.
    if (!isSame(*book.pageInset, settings.pageInset)) {
        book.pageInset->setAttribute(&settings.pageInset);
        view->DoResize();
    }
    book.fileNameStamp->setAttribute(&settings.fileName);
    book.pageNumberStamp->setAttribute(&settings.pageNumber);
    // The counters rise with each accepted dialog, even if the stamps are unchanged. Code that
    // remembers an earlier count can tell from them that the stamps were set again.
    ++pages.fileNameChanges;
    ++pages.pageNumberChanges;
    book.flippingSpeed = settings.flippingSpeed;
    book.flippingSound = settings.miscellaneous.flippingSound;

    // This has to be a copy taken before the next line overwrites the settings; a reference would
    // compare the new values with themselves below.
    const CMiscellaneous former = *book.miscellaneous;
    book.miscellaneous->setAttribute(&settings.miscellaneous);
    // At most one of the two calls is made. A changed music setting goes through setAudioEnabled,
    // and only if it is unchanged does a different list of files restart the playing.
    if (former.backgroundMusic != settings.miscellaneous.backgroundMusic)
        m_MainFrame->setAudioEnabled();
    else if (isAllBackgroundMusicChanged(former.musicFiles, settings.miscellaneous.musicFiles))
        m_MainFrame->StartAudioPlay();

    // The caches get their new sizes before the view flips. The book then returns to page 0
    // whichever page was open, and counts as modified even if the user accepted without a change.
    view->observer().widgetCache().setCapacity(settings.maxActivePages);
    view->observer().flipCache().setCapacity(settings.imageNumber);
    view->FlipToPage(0);
    view->update();
    m_MainFrame->setModified(true);
}

void CProcMenu::PageProperties()
{
    const CPageWidget *const shown = m_MainFrame->bookView()->m_PopupPageWidget;
    if (!shown || !shown->Content())
        return;
    m_MainFrame->endAutoFlip();
    CP *const page = shown->agent();
    CContent *const content = page->content()->AsObject();
    const CIndexOpf &album = *m_MainFrame->document();
    // A cover is recognised by identity with one of the album's two covers, and the dialog is told
    // so before it opens.
    const bool isCover = content == album.frontCover() || content == album.backCover();
    CPageProperties dialog(*page, isCover, m_MainFrame);
    if (dialog.exec() != QDialog::Accepted)
        return;

    const CBackground &paper = dialog.background();
    // This and the music below are compared before they are written; afterwards the content would
    // already hold the dialog's values and no change could be found.
    const bool isPaperNew = content->backgroundKind() != paper.kindOrColour
        || content->getResourceFile() != paper.texture;
    if (isPaperNew)
        page->SetBackground(paper.texture, paper.tiled, paper.kindOrColour);
    const bool isMusicNew = content->getMusic() != dialog.music();
    content->setMusic(dialog.music());
    // A centerfold keeps the side that it had as a single page.
    const bool isSideNew = !dialog.isCenterfold() && content->getPreferredSide() != dialog.side();
    // The old centerfold state must be read before the next line replaces it. Turning a single
    // page into a centerfold gives isMoved without isSideNew; changing a single page from left to
    // right gives both.
    const bool isMoved = isSideNew || content->getCenterfold() != dialog.isCenterfold();
    content->setCenterfold(dialog.isCenterfold());
    // The content stores the side as a text; a choice other than left or right becomes the empty
    // text.
    if (isSideNew)
        content->setPreferredSide(dialog.side() == CPageProperties::Left        ? "left"
                                      : dialog.side() == CPageProperties::Right ? "right"
                                                                                : "");
    content->SetContentChange(true);
    // A new side or centerfold state affects how pages are arranged, so showFrom takes over from
    // this page's index. Paper and music leave the arrangement alone, and marking the album as
    // modified is enough.
    if (isMoved)
        showFrom(content, page->index());
    else if (isPaperNew || isMusicNew)
        m_MainFrame->setModified(true);
    m_MainFrame->bookView()->update();
}
