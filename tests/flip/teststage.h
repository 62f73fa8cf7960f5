/*
 * Joins the real renderer and animator to a stage that paints its own pages, so that turning can
 * be tested without an album. turn() queues leaves in the animator, which reports back through the
 * stage: navigation begins, leaves lift and land, navigation ends. These calls keep the two open
 * page numbers up to date, redraw the resting book and write to a log that tests can compare.
 * Pages are painted once for each number and size and then taken from a store.
 */
#pragma once

#include "content/cgeometry.h"
#include "flip/ccustomstagectrl.h"
#include "flip/cflipanimator.h"
#include "flip/cpagewarp.h"
#include "flip/iflipstage.h"

#include <QPainter>
#include <QPaintEvent>

#include <cmath>

// A book of painted pages without an album: just enough to turn its leaves. Reads from left to
// right; page 0 is the front cover.
class TestStage final : public CCustomStageCtrl, public IFlipStage
{
public:
    explicit TestStage(QWidget *parent = nullptr)
        : CCustomStageCtrl(parent)
        , renderer(this, *this)
        , animator(*this, renderer)
    {
        SetCustomAnimator(&animator);
        renderer.SetBookBackground({}, 0x5A7088, false);
    }
    // Runs before the members go, so the renderer and the animator still exist during OnDestroy().
    ~TestStage() override { OnDestroy(); }

    void open(int leftPage)
    {
        left = leftPage;
        right = leftPage + 1;
        drawBook();
        update();
    }

    // A positive number turns forward, a negative one back. From the pages 7 and 8, two leaves
    // forward are 8/9 and 10/11, two back are 6/7 and 4/5. As one, three leaves forward become a
    // single leaf 8/13 and three back become 2/7; the animator is then told of the two leaves that
    // go along.
    void turn(int leaves, bool asOne = false, int duration = 0, bool held = false)
    {
        const bool forward = leaves > 0;
        const int count = std::abs(leaves);
        for (int i = 0; i < (asOne ? 1 : count); ++i) {
            auto leaf = animator.NewFlip(held, forward ? FD_ToLeft : FD_ToRight,
                                         asOne ? count - 1 : 0, duration);
            const int first = forward ? right + 2 * i : left - 2 * i - 1; // of the leaf's pages
            PreparePageParam(leaf->front, asOne && !forward ? left - 2 * count + 1 : first, true);
            PreparePageParam(leaf->back, asOne && forward ? first + 2 * count - 1 : first + 1,
                             true);
            animator.EnqueueNewActor(std::move(leaf));
        }
        animator.RunInteractive();
    }

    // Pages with fine and coarse detail, all of them different.
    static QImage page(int number, QSize size)
    {
        QImage picture(size, QImage::Format_RGB32);
        picture.fill(0xFFFDFCF7);
        QPainter painter(&picture);
        const QRect photo(size.width() / 12, size.height() / 10, size.width() * 10 / 12,
                          size.height() / 2);
        // Page numbers can be negative here, but a hue must lie between 0 and 359.
        const int hue = std::abs(number) * 47 % 360;
        QLinearGradient sky(photo.topLeft(), photo.bottomRight());
        sky.setColorAt(0, QColor::fromHsv(hue, 150, 240));
        sky.setColorAt(1, QColor::fromHsv((hue + 90) % 360, 200, 110));
        painter.fillRect(photo, sky);
        painter.setPen(Qt::white);
        // Each line ends as far from the right side as it began from the left, so the lines cross
        // in the middle of the photo at many slants.
        for (int x = photo.left(); x < photo.right(); x += 40)
            painter.drawLine(x, photo.top(), photo.right() - x + photo.left(), photo.bottom());
        QFont font = painter.font();
        font.setPixelSize(size.height() / 5);
        painter.setFont(font);
        painter.setPen(Qt::black);
        painter.drawText(picture.rect().adjusted(0, size.height() * 3 / 5, 0, 0), Qt::AlignCenter,
                         QString::number(number));
        return picture;
    }

    // A page for a flip gets its number and measures, but its picture is merely stored;
    // RefreshLeafPage() puts it into the record later. A stored picture of another size, as after
    // a resize, is painted anew.
    void PreparePageParam(CPageParameters &record, int pageNo, bool forFlip) override
    {
        record = {};
        record.pageNo = pageNo;
        record.draw = !forFlip;
        const QSize size(renderer.book().pageWidth, renderer.book().pageHeight);
        record.size = size;
        record.density = renderer.density();
        const QSize dots = size * record.density;
        if (!pictures.contains(pageNo) || pictures[pageNo].size() != dots)
            pictures[pageNo] = page(pageNo, dots);
        if (!forFlip)
            RefreshLeafPage(record);
    }

    // Uncovers the page beneath. When leaf 6/7 lifts from the left, page 5 appears there; when 8/9
    // lifts from the right, page 10 does. The base must be redrawn, or the lifted page would be
    // seen twice.
    void NotifyFlipLifting(CFlip &leaf, _ESide side) override
    {
        if (side == SIDE_Left)
            left = leaf.front.pageNo - 1;
        else
            right = leaf.back.pageNo + 1;
        events.append(QString("lift %1 %2").arg(leaf.front.pageNo).arg(leaf.back.pageNo));
        RedrawBase();
    }
    // The side shows the face that now lies up: leaf 8/9 landing on the left leaves page 9 there,
    // leaf 6/7 landing on the right leaves page 6.
    void NotifyFlipLanding(CFlip &leaf, _ESide side) override
    {
        (side == SIDE_Left ? left : right) =
            side == SIDE_Left ? leaf.back.pageNo : leaf.front.pageNo;
        events.append(QString("land %1 %2").arg(leaf.front.pageNo).arg(leaf.back.pageNo));
    }
    void RedrawBase() override
    {
        drawBook();
        renderer.SwapBackBuffer();
    }

    void OnBeforeNavigation() override
    {
        events.append("begin");
        renderer.EnableFlipCanvas();
    }
    // The resting book is drawn with the final page numbers before the canvas is restored and
    // given up.
    void OnAfterNavigation() override
    {
        events.append("end");
        drawBook();
        renderer.RestoreCanvas();
        renderer.DisableFlipCanvas();
        update();
    }

    int getDefaultSpeed() const override { return defaultSpeed; }
    CP *AddImageListener(const CPageParameters &) override { return nullptr; }
    void RemoveImageListener(CP *) override { }
    // Returns true only if it has filled in a picture. It relies on PreparePageParam() having
    // stored that page before.
    bool RefreshLeafPage(CPageParameters &page) override
    {
        if (!page.picture.page.isNull())
            return false;
        page.picture.page = pictures[page.pageNo];
        return true;
    }
    void DrawPageNumber(const CPageParameters &, CFlipImage &, int, int) const override { }
    void DrawPageFileName(const CPageParameters &, CFlipImage &, int, int) const override { }

    // Declared before the animator, which takes a reference to it and must therefore be
    // constructed later.
    CPagewarp renderer;
    CFlipAnimator animator;
    int left = 1;
    int right = 2;
    int defaultSpeed = 200;
    QStringList events;

protected:
    void paintEvent(QPaintEvent *event) override { renderer.OnDraw(event); }
    // At 800x600 this gives margins of 24 and 15, pages of 377x555, the spine at 401 and the lower
    // edge at 570. Inside a window, the room above is the stage's distance from the window's top
    // plus 5; a stage that is itself the window has none. The renderer must know the new measures
    // before drawBook() reads them back. A fractional pixel ratio such as 1.25 is rounded up to 2.
    void resizeEvent(QResizeEvent *) override
    {
        // The default margins of an album.
        CGeometry book;
        book.density = int(std::ceil(devicePixelRatioF()));
        const int side = int(width() * 0.03);
        const int top = int(height() * 0.025);
        book.pageWidth = width() / 2 - side + 1;
        book.spineX = side + book.pageWidth;
        book.pagesBottom = height() - int(height() * 0.05);
        book.pageHeight = book.pagesBottom - top;
        const int above = isWindow() ? 0 : mapTo(window(), QPoint()).y() + 5;
        renderer.ChangeSize(size(), book, above);
        animator.ReSize();
        drawBook();
    }

private:
    // The page edges and overlays of both sides come first and the two pages last. The left stack
    // grows with the page number, 7 giving 7 / 2 + 1 = 4 leaves, while the right one stays at 12.
    void drawBook()
    {
        CPageParameters leftPage;
        CPageParameters rightPage;
        PreparePageParam(leftPage, left, false);
        PreparePageParam(rightPage, right, false);
        renderer.Clear();
        const CurlBook &book = renderer.book();
        const int bottom = height() - int(height() * 0.05);
        const int top = bottom - book.pageHeight;
        const int leftLeaves = left / 2 + 1;
        const int rightLeaves = 12;
        renderer.DrawLeftCoverOverhang(leftLeaves, rightLeaves, 1.5F, 0, book.spineX - 1,
                                       book.spineX - book.pageWidth, top, bottom);
        renderer.DrawOverlay(leftLeaves, 1.5F, 0, book.spineX - 1, book.spineX - book.pageWidth,
                             bottom, SIDE_Left);
        renderer.DrawRightCoverOverhang(leftLeaves, rightLeaves, 1.5F, 0, book.spineX,
                                        book.spineX + book.pageWidth, top, bottom);
        renderer.DrawOverlay(rightLeaves, 1.5F, 0, book.spineX, book.spineX + book.pageWidth,
                             bottom, SIDE_Right);
        renderer.DrawBookPage(leftPage, rightPage);
    }

    QMap<int, QImage> pictures;
};
