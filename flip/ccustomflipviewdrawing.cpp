// The book view: drawing the book at rest, its labels, its place in the view, and printing.

#include "album/icontent.h"
#include "content/cpageimage.h"
#include "content/cpagewidget.h"
#include "content/cpgwidget.h"
#include "flip/ccustomflipview.h"
#include "flip/cflipanimator.h"
#include "flip/cflipobserver.h"
#include "flip/coverlay.h"
#include "flip/cpagewarp.h"
#include "Kernel/capp.h"
#include "Kernel/capplication.h"
#include "Kernel/files.h"

#include <QPainter>
#include <QPaintEvent>

#include <algorithm>
#include <cmath>

namespace
{
constexpr int LabelMargin = 4; // between a label and the page's edge
}

// Serves two callers. For the book at rest the picture is taken here at once; for a leaf it stays
// empty until RefreshLeafPage asks for it. A page outside the book gives a record with nothing but
// its number, so callers must be ready for a null agent and an empty size.
void CCustomFlipview::PreparePageParam(CPageParameters &record, int page, bool forFlip)
{
    record = {};
    record.pageNo = page;
    if (!m_document || !InPageRange(page))
        return;
    CFlipdoc &document = *GetFlipdoc();
    record.draw = !forFlip;
    record.agent = document.GetPage(page);
    record.size = {m_geometry.pageWidth, m_geometry.pageHeight};
    record.density = m_geometry.density;
    record.centerfold = record.agent && record.agent->isCenterfold();

    // A leaf takes a hold on the image even if the page has none yet, while the resting book holds
    // only one that is there.
    if (record.agent && (forFlip || record.agent->image()))
        record.image = CImageHold(record.agent);
    if (!forFlip)
        takePicture(record);
    else if (record.image && record.agent->getImageLoaded())
        record.widget = CWidgetHold(record.agent);
}

// Uses the page's image once it has loaded, and until then the bare paper. The labels are brought
// up to date before the snapshot. A page without an agent gets the paper meant for empty pages of
// that number.
void CCustomFlipview::takePicture(CPageParameters &page)
{
    if (page.image && page.agent->getImageLoaded()) {
        page.agent->DrawPageNumber();
        page.agent->DrawPageFileName();
        SnapOrigImage(page);
    } else { // a turn never waits for a page
        const std::shared_ptr<CPageBackground> paper = page.agent
            ? page.agent->GetBackground()
            : GetFlipdoc()->emptyPageBackground(page.pageNo);
        TakePicture(page, *paper->PrepareImage()->GetImage());
    }
    // Only leaves need labelled strips, and addLabels reads the agent's image, which the hold
    // vouches for.
    if (!page.draw && page.image)
        addLabels(page);
}

// Labels lie at the top or at the bottom of a page.
void CCustomFlipview::addLabels(CPageParameters &page) const
{
    const CPageImage &labels = *page.agent->image();
    qreal tallest = 0;
    for (const QImage *label : {&labels.pageNoLabel, &labels.pageNoLabel2, &labels.fileNameLabel})
        tallest = std::max(tallest, label->deviceIndependentSize().height());
    if (tallest <= 0)
        return;
    // A label 20 high needs a strip of 24. On a page only 30 high the strip is cut to 15, so that
    // the upper and the lower one never overlap.
    const int height = std::min(int(tallest) + LabelMargin, page.size.height() / 2);
    for (const int top : {0, page.size.height() - height}) {
        CFlipImage rows(page.size.width(), height, page.density);
        // Sizes are in layout units, but the source offset and rows are in picture pixels. On a
        // page 600 high with a strip of 24 and density 2, the lower strip starts at 576 and is
        // copied from row 1152, 48 rows long.
        rows.Paste(page.picture.page, 0, 0, 0, top * page.density, -1, height * page.density);
        // The label methods reckon from the top of the page; shifting by -top brings the strip's
        // part of the page to its own origin.
        DrawPageNumber(page, rows, 0, -top);
        DrawPageFileName(page, rows, 0, -top);
        page.picture.labelled.push_back({top * page.density, *rows.GetImage()});
    }
}

// Returns true when the leaf has got a new picture. The first call takes one in any case, be it
// only paper. Later ones do so only if the image has a newer stamp and is loaded, so a page that
// is being loaded again keeps its old picture instead of falling back to paper.
bool CCustomFlipview::RefreshLeafPage(CPageParameters &page)
{
    const CPageImage *image = page.image ? page.agent->image() : nullptr;
    const bool isNewer =
        image && image->copiedRefresh() != page.stamp && page.agent->getImageLoaded();
    if (!page.picture.page.isNull() && !isNewer)
        return false;
    takePicture(page);
    return true;
}

void CCustomFlipview::DrawBook(const PagesHook &hook)
{
    // An empty book has no pages to prepare. The stamps are noted all the same, or every paint
    // would draw it again.
    if (pageCount() < 1) {
        m_renderer->Clear();
        m_drawn = present();
        return;
    }
    CPageParameters left;
    CPageParameters right;
    // The base, not m_spread: during a turn these are the pages that lie under the lifted leaves.
    PreparePageParam(left, m_base.left(), false);
    PreparePageParam(right, m_base.right(), false);
    // Preparing the pages may draw new labels, whose keys are among the stamps. Taken earlier, the
    // stamps would be outdated at once and cause another drawing.
    const DrawnBook before = std::exchange(m_drawn, present()); // with the pages' new labels
    if (hook)
        hook(left, right);
    // A change that concerns the whole book clears both sides. Otherwise an unchanged left side
    // means that only the right is cleared, and the other way round; if both have changed, both
    // are.
    m_renderer->Clear(before.book != m_drawn.book         ? SIDE_Both
                          : before.left == m_drawn.left   ? SIDE_Right
                          : before.right == m_drawn.right ? SIDE_Left
                                                          : SIDE_Both);
    m_overlay->Draw(m_base);
    m_renderer->DrawBookPage(left, right);
    // The holds go to the cache instead of ending with this method, which would let go of the
    // images after each drawing.
    m_drawbookCache->Dispose(std::move(left.image));
    m_drawbookCache->Dispose(std::move(right.image));
}

void CCustomFlipview::DrawBaseDuringFlip(const PagesHook &hook)
{
    DrawBook(hook);
    m_renderer->SwapBackBuffer();
}

// Comparing stamps spares the drawing when nothing under the leaves has changed.
void CCustomFlipview::RedrawBase()
{
    if (present() != m_drawn)
        DrawBaseDuringFlip();
}

// Draws into the renderer's picture only; the paint event that update() asks for brings it to the
// screen. During a turn DrawBaseDuringFlip swaps the buffer instead.
void CCustomFlipview::DisplayBook()
{
    DrawBook();
    update();
}

// Collects numbers that change whenever the picture would, so two states can be compared without
// drawing. Whatever else affects the picture, such as the background, must reset m_drawn to have
// the book drawn anew.
CCustomFlipview::DrawnBook CCustomFlipview::present() const
{
    // Only the step across 2 counts: going from 6 to 4 pages beyond a side leaves this stamp as it
    // is, from 4 to 2 changes it.
    DrawnBook now;
    // A stack of one leaf or none changes the edge of the other, too.
    now.book = {m_base.pageCount(), m_base.standardDirection(), m_base.pagesBeyond(SIDE_Left) > 2,
                m_base.pagesBeyond(SIDE_Right) > 2};
    CFlipdoc *document = GetFlipdoc();
    if (!document)
        return now;
    now.book << document->geometry().changeCount << document->pageNumberChanges
             << document->fileNameChanges;
    const auto stampsOf = [&](int page) {
        CP *agent = InPageRange(page) ? document->GetPage(page) : nullptr;
        const std::shared_ptr<CPageBackground> paper =
            agent ? agent->GetBackground() : document->emptyPageBackground(page);
        // The addresses serve as identities only. A page with an image adds four more stamps, so
        // the list also differs when an image comes or goes.
        QList<qint64> stamps {page, qint64(agent), qint64(paper.get()), paper->changeCount};
        if (const CPageImage *image = agent ? agent->image() : nullptr) {
            stamps << image->state() << image->copiedRefresh() << image->pageNoLabel.cacheKey()
                   << image->fileNameLabel.cacheKey();
        }
        return stamps;
    };
    now.left = stampsOf(m_base.left());
    now.right = stampsOf(m_base.right());
    return now;
}

// Rounded up, so that page pictures are never coarser than the screen: a ratio of 1.25 gives 2.
int CCustomFlipview::screenDensity() const
{
    return int(std::ceil(devicePixelRatioF()));
}

void CCustomFlipview::paintEvent(QPaintEvent *event)
{
    // Queued, since the layout draws the book and must not run inside a paint event. layOut then
    // stores the new density, which ends the requests.
    if (m_document && !m_navigating && m_screenDensity != screenDensity()) // on another screen now
        QMetaObject::invokeMethod(this, &CCustomFlipview::DoResize, Qt::QueuedConnection);
    if (!m_document) {
        QPainter(this).fillRect(event->rect(), Qt::white);
        return;
    }
    // At rest this is where changes are noticed: whoever alters a page only has to call update().
    // A guarded document is still being changed, so the old picture stays until it is released.
    if (!m_navigating && !m_document->IsGuarded() && present() != m_drawn)
        DrawBook();
    m_renderer->OnDraw(event);
    // The resize waits for the leaves, so the strip beyond the old picture is filled with the
    // colour of its first pixel. With a picture of 800 by 600 in a view of 1000 by 600, that is
    // the 200 on the right.
    if (m_resizePending) { // the view has grown beyond the picture
        const QImage book = m_renderer->bookPicture();
        QPainter painter(this);
        for (const QRect &rect :
             event->region() - QRect({0, 0}, book.deviceIndependentSize().toSize()))
            painter.fillRect(rect, book.pixelColor(0, 0));
    }
}

// During a turn the animation has to fetch the new picture, so it gets a command. At rest update()
// is enough, because paintEvent finds the changed stamps. An editor lying over the page is a
// widget of its own and needs its own update.
void CCustomFlipview::OnImageChange(ILoadAgent *page)
{
    if (m_navigating) {
        m_animator->PostInteractiveCommand(CFlipAnimator::RefreshCommand);
        return;
    }
    update();
    const CPageWidget *widget = static_cast<CP *>(page)->widget();
    if (widget && widget->host())
        widget->host()->update();
}

void CCustomFlipview::drawLabel(const CPageParameters &page, const CTextType &setting,
                                const QImage &label, CFlipImage &image, int x, int y) const
{
    constexpr int SideMargin = 8;
    const QSize size = label.deviceIndependentSize().toSize();
    // On a page 500 wide, a label of 60 starts at 432 by the right edge, at 8 by the left one, or
    // at 220 in the middle.
    const int atRight = m_geometry.pageWidth - size.width() - SideMargin;
    const bool liesLeft = GetFlipdoc()->liesLeft(page.pageNo);
    const QString alignment = setting.alignment.toLower();
    // The middle is also the answer to an unknown alignment. Inside means next to the spine: the
    // right edge of a left page, the left edge of a right one.
    int left = (m_geometry.pageWidth - size.width()) / 2;
    if (alignment == "inside")
        left = liesLeft ? atRight : SideMargin;
    else if (alignment == "outside")
        left = liesLeft ? SideMargin : atRight;
    const int top = setting.position.toLower() == "top"
        ? LabelMargin
        : m_geometry.pageHeight - size.height() - LabelMargin;

    // Only in the margins above and below the page's content.
    const int contentTop = m_geometry.bothContents.top() - m_geometry.bothPages.top();
    // The geometry counts from the view's corner, the label from the top of the page, hence the
    // difference.
    const int contentBottom = m_geometry.bothContents.bottom() - m_geometry.bothPages.top();
    // The label keeps LabelMargin away from the content or is left out altogether. A label 20 high
    // at the top ends at 24 and so needs the content to begin below 28.
    if (top + LabelMargin <= contentBottom && top + size.height() + LabelMargin >= contentTop)
        return;
    if (y + top < 0) // the image has the lower part of the page only
        return;
    image.Lock();
    if (setting.transparent)
        image.PasteTransparent(label, x + left, y + top, 0xFFFFFFFF);
    else
        image.Paste(label, x + left, y + top);
    image.UnLock();
}

void CCustomFlipview::DrawPageNumber(const CPageParameters &page, CFlipImage &image, int x,
                                     int y) const
{
    const CTextType *setting = GetFlipdoc() ? GetFlipdoc()->pageNumberStamp.get() : nullptr;
    // The first and the last page are covers and bear no number: in a book of 10 pages, 1 to 8 can
    // have one. The hold is tested too, as the agent's image is read below.
    if (page.pageNo <= 0 || page.pageNo >= pageCount() - 1 || !page.image || !setting
        || !setting->shown) {
        return;
    }
    const CPageImage *pageImage = page.agent->image();
    // A centerfold is one image across two pages, the even one being its second half, which needs
    // a label with its own number.
    const bool secondHalf = page.centerfold && page.pageNo % 2 == 0;
    const QImage &label = secondHalf ? pageImage->pageNoLabel2 : pageImage->pageNoLabel;
    if (!label.isNull())
        drawLabel(page, *setting, label, image, x, y);
}

void CCustomFlipview::DrawPageFileName(const CPageParameters &page, CFlipImage &image, int x,
                                       int y) const
{
    const CTextType *setting = GetFlipdoc() ? GetFlipdoc()->fileNameStamp.get() : nullptr;
    // As with the number, covers are left out. A centerfold shows its name once, on the first
    // half, and a page whose content has no address shows none.
    if (page.pageNo <= 0 || page.pageNo >= pageCount() - 1 || !page.image || !setting
        || !setting->shown || (page.centerfold && page.pageNo % 2 == 0)
        || contentUrl(page.agent->content()).isEmpty()) {
        return;
    }
    const QImage &label = page.agent->image()->fileNameLabel;
    if (!label.isNull())
        drawLabel(page, *setting, label, image, x, y);
}

void CCustomFlipview::SetBookBackground(const QString &file, int kindOrColour, bool tiled)
{
    m_renderer->SetBookBackground(file, kindOrColour, tiled);
    // The background is not among the stamps of present(). Emptying the drawn ones makes the next
    // comparison fail, and the book is drawn again.
    m_drawn = {};
    update();
}

// Fits the book into the view: at the top and centred, smaller when it does not fit.
void CCustomFlipview::SetViewSize(int &usedWidth)
{
    CFlipdoc &document = *GetFlipdoc();
    usedWidth = width();
    // May change the document's page size and numbering, so the geometry is read only afterwards.
    document.OnViewResize(this, width(), height(), screenDensity());
    const CGeometry &frame = document.geometry();
    int offset = 0;
    if (frame.frameWidth <= width() && frame.frameHeight <= height()) {
        m_geometry = frame;
        offset = (width() - frame.frameWidth) / 2;
    } else {
        // A frame of 1200 by 800 has the ratio 1.5. In a view of 900 by 500 the height limits it:
        // 750 wide, with an offset of 75. In one of 600 by 500 the width does: 600 by 400, with no
        // offset.
        const double ratio = double(frame.frameWidth) / frame.frameHeight;
        int usedHeight = height();
        if (ratio <= double(width()) / height()) {
            usedWidth = int(ratio * height());
            offset = (width() - usedWidth) / 2;
        } else {
            usedHeight = int(width() / ratio);
        }
        m_geometry = document.ComputeGeometry(usedWidth, usedHeight);
    }
    // Editing widgets have the size of the document's own layout, so they may lie over the pages
    // only if the contents were not scaled down for this view.
    m_activatable = document.isActivatingView(this) && m_geometry.contentWidth == frame.contentWidth
        && m_geometry.contentHeight == frame.contentHeight;
    m_geometry.AdjustClientRelativeValues({offset, 0});
}

// Must run inside presentAgain's change: it may renumber the pages and gives the renderer a new
// size, so the old pages have to be off the screen and the book drawn afterwards.
void CCustomFlipview::layOut()
{
    constexpr int Overshoot = 5;
    CFlipdoc &document = *GetFlipdoc();
    m_screenDensity = screenDensity();
    ++document.pageNumberChanges; // the pages draw their labels again
    ++document.fileNameChanges;
    int usedWidth = 0;
    SetViewSize(usedWidth);
    m_overlay->ChangeSize(usedWidth);
    m_renderer->ChangeSize(size(), m_geometry, mapTo(window(), QPoint()).y() + Overshoot);
    m_animator->ReSize();
    const int density = m_geometry.density;
    // The cast comes first so that the whole product is reckoned in 64 bits. A page of 800 by 600
    // at density 2 takes 1600 * 1200 * 4 = 7,680,000 bytes.
    const qint64 pageBytes =
        qint64(m_geometry.pageWidth) * density * m_geometry.pageHeight * density * sizeof(QRgb);
    // The list is typed for plain objects, and the cast is unchecked: only a CCache may ever be
    // entered in it.
    for (QObject *cache : std::as_const(*m_cacheOwners))
        static_cast<CCache *>(cache)->setPageBytes(pageBytes);

    // The default is stored in the document, so later layouts find it there.
    if (!document.bookBackground) {
        document.bookBackground =
            std::make_unique<CBackground>(_EYesNo::Yes, CBackground::Texture, QString(), false);
    }
    CBackground &background = *document.bookBackground;
    if (background.kindOrColour == CBackground::Texture && background.texture.isEmpty())
        background.texture = MakeFullPath("System/AlbumBackground.jpg", AppFolder());
    m_renderer->SetBookBackground(MakeFullPath(background.texture, AppFolder()),
                                  background.kindOrColour, background.tiled);
    // Empty stamps differ from every real state, so DrawBook clears both sides and not just one.
    m_drawn = {};
}

// A new size may give the overview and the contents more or fewer pages, and all behind them new
// numbers. Returns where the page's content is now.
int CCustomFlipview::renumbered(int page, const IContent *content) const
{
    // While the content still covers that page, the number stays, which keeps the place within a
    // content of several pages. Otherwise the content's own number is taken, or 0 if it is no
    // longer found.
    const CFlipdoc *document = GetFlipdoc();
    return !content || document->GetContent(page) == content
        ? page
        : std::max(document->GetPageNoOfContent(content), 0);
}

void CCustomFlipview::DoResize()
{
    // A view without a size cannot be laid out, and the ratios would divide by zero. A pending
    // m_resetAfterResize stays set for the next call.
    if (!m_document || width() < 1 || height() < 1)
        return;
    if (m_navigating) { // the leaves land first
        m_resizePending = true;
        m_animator->PostInteractiveCommand(CFlipAnimator::DropCommand);
        return;
    }
    int left = 0;
    int right = 0;
    IContent *leftContent = nullptr;
    IContent *rightContent = nullptr;
    // Asked before the layout, while numbers and contents still belong together.
    GetFacePages(left, right, leftContent, rightContent);
    // New numbers may put the picture on the other side. The next resize must keep the same one, or
    // the book would wander off while the window's border is dragged.
    const bool keepRight = !leftContent || (rightContent && rightContent == m_keptContent);
    const IContent *content = keepRight ? rightContent : leftContent;
    // Without any content in sight, the book stays at the same spread by number alone.
    const int page = !content ? m_spread.even() : keepRight ? right : left;
    m_keptContent = content;
    presentAgain(CB_Resize, [&] {
        layOut();
        // Evaluated after layOut, which may have given the content another page. A newly opened
        // album goes to its cover instead.
        SetCurrentPage(std::exchange(m_resetAfterResize, false) ? 0 : renumbered(page, content));
    });
    // Raises one of the stamps, so the next paint draws the book and its labels once more.
    ++GetFlipdoc()->pageNumberChanges;
    postRefreshState(); // new numbers may have put other pages side by side
}

void CCustomFlipview::resizeEvent(QResizeEvent *event)
{
    CCustomStageCtrl::resizeEvent(event);
    if (!m_document)
        return;
    DoResize();
    GetFlipdoc()->windowRect = QRect(QPoint(10, 60), size());
}

// A centerfold on pages 5 and 6 prints from 5: asked for 6, this returns 5. No album, a page
// outside the book and a page without an agent all give -1.
int CCustomFlipview::PrintedPage(int page) const
{
    CFlipdoc *const document = GetFlipdoc();
    const CP *const agent = document && InPageRange(page) ? document->GetPage(page) : nullptr;
    if (!agent)
        return -1;
    return agent->isCenterfold() && page % 2 == 0 ? page - 1 : page;
}

bool CCustomFlipview::PrintPage(QPainter *painter, int page, const QRect &target)
{
    CFlipdoc *document = GetFlipdoc();
    // Refuses second halves, whose printed page is another one, and missing pages. The test for a
    // negative page is needed besides, since PrintedPage(-1) is -1 and would count as equal. Past
    // this line the document and the agent exist.
    if (PrintedPage(page) != page || page < 0)
        return false;
    // Let the loading thread finish first, so that it is not at work on images while the page
    // prints.
    CApplication::m_app->waitForLoadThread();
    CP *agent = document->GetPage(page);

    QRect pages = agent->liesLeft() ? m_geometry.leftPage : m_geometry.rightPage;
    QRect contents = agent->liesLeft() ? m_geometry.leftContent : m_geometry.rightContent;
    // A centerfold prints as one sheet with the proportions of both pages together.
    if (agent->isCenterfold()) {
        pages = m_geometry.bothPages;
        contents = m_geometry.bothContents;
    }
    const double ratio = double(pages.width()) / pages.height();
    int width = target.width();
    int height = target.height();
    // At most one side shrinks. On a target of 2000 by 2800, a page of ratio 1.25 becomes 2000 by
    // 1600, and one of ratio 0.5 becomes 1400 by 2800. What is left over is split evenly to centre
    // it.
    if (height * ratio > width)
        height = int(width / ratio);
    if (width / ratio > height)
        width = int(height * ratio);
    const QRect printed((target.width() - width) / 2, (target.height() - height) / 2, width,
                        height);
    // Carries the content's place on the screen page over to paper. Multiplying before dividing
    // matters with whole numbers: a margin of 50 on a page 500 wide, printed 2000 wide, gives 2000
    // * 50 / 500 = 200, whereas 50 / 500 would be 0.
    const QRect content(printed.x() + width * (contents.x() - pages.x()) / pages.width(),
                        printed.y() + height * (contents.y() - pages.y()) / pages.height(),
                        width * contents.width() / pages.width(),
                        height * contents.height() / pages.height());
    document->printing = true;
    agent->PrintThisPage(painter, printed, content);
    document->printing = false;
    return true;
}
