/*
 * Supplies an album whose pages need no files: a factory makes a page widget for the extension
 * .tst, and the widget paints its own number. Loading takes as long as a test wishes and always
 * succeeds, and a counter tells how many pages exist. fillAlbum() names its contents with that
 * extension, so the factory has to be known to the album's program for them to appear.
 */
#pragma once

#include "content/ccontent.h"
#include "content/ccustomopf.h"
#include "content/cflipdoc.h"
#include "content/cflipimage.h"
#include "content/cp.h"
#include "content/cpagewidget.h"
#include "content/cpgwidget.h"
#include "content/ipluginpagefactory.h"

#include <QPainter>
#include <QThread>

#include <atomic>

// A page that shows its number on a colour of its own.
class TestPage final : public CPageWidget
{
public:
    // Atomic because a loading thread may read it while a test sets it.
    inline static std::atomic<int> loadTime = 0; // ms
    inline static int alive = 0;

    explicit TestPage(CP *agent)
        : CPageWidget(agent)
    {
        ++alive;
    }
    ~TestPage() override { --alive; }

    // Page 8 gets hue 376 % 360 = 16. As 47 and 360 have no common factor, the hues repeat only
    // after 360 pages.
    static QColor colour(int page) { return QColor::fromHsv(page * 47 % 360, 90, 240); }

    _ELoadStatus ThreadedLoad(ILoadThread *) override
    {
        QThread::msleep(loadTime);
        return LS_Loaded;
    }

    bool DrawOnTo(CFlipImage *target, QPoint origin, QPainter *painter) override
    {
        if (!CPageWidget::DrawOnTo(target, origin, painter))
            return false;
        if (status() != LS_Loaded)
            return true;
        // A painter that is handed in is used with the coordinates it has; one opened here on the
        // picture must first be moved to the origin.
        if (painter) {
            draw(*painter);
        } else {
            QPainter onPicture(target->GetImage());
            onPicture.translate(origin);
            draw(onPicture);
        }
        return true;
    }

private:
    void draw(QPainter &painter)
    {
        const int page = agent()->pageNo();
        const QRect area(0, 0, width(), height());
        painter.fillRect(area, colour(page));
        painter.setPen(QPen(Qt::black, 1));
        for (int x = 0; x < width(); x += 40)
            painter.drawLine(x, 0, x, height());
        QFont font;
        font.setPixelSize(std::max(height() / 3, 10));
        painter.setFont(font);
        painter.drawText(area, Qt::AlignCenter, QString::number(page));
    }
};

class TestPageFactory : public CPluginPageFactory
{
public:
    QString GetSupportedExtensions() const override { return ".tst"; }
    CPageWidget *CreateWidget(CP *agent, int, int, int) override { return new TestPage(agent); }
    CPgWidget *CreatePgWidget(CPageWidget *page) override { return new CPgWidget(page); }
};

// An album of that many pages, covers included.
inline void fillAlbum(CCustomOpf &album, int pages)
{
    album.Guard();
    const auto addCover = [&](int place, const QString &side) {
        album.Guarded_AddContent(nullptr, place, "cover.tst")->AsObject()->setPreferredSide(side);
    };
    addCover(0, "right");
    // With ten pages this adds 1.tst to 8.tst. They go into the main content, so the back cover
    // has place 2 however many there are.
    for (int page = 1; page < pages - 1; ++page)
        album.Guarded_AddContent(album.GetMainContent(), page, QString("%1.tst").arg(page));
    addCover(2, "left");
    album.SetStateChanges(CCustomOpf::NewMainContent);
    album.UnGuard();
}
