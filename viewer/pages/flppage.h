#pragma once

#include "content/cpagewidget.h"
#include "content/cpgwidget.h"
#include "content/ipluginpagefactory.h"
#include "viewer/pages/albumpage.h"

#include <QTimer>

#include <optional>

// A page of the album's own kind, or a picture file as a page: only shown, never changed.
class TFlpPage final : public CPageWidget
{
public:
    explicit TFlpPage(CP *agent);

    QString linkAt(QPoint position) const; // full path or address; empty: none there
    QString pictureAt(QPoint position) const; // its file; empty: none there

    void BeforeLoading() override;
    _ELoadStatus ThreadedLoad(ILoadThread *thread) override;
    void AfterLoaded() override;
    _ELoadStatus FastLoad() override;
    bool DrawOnTo(CFlipImage *target, QPoint origin, QPainter *painter) override;
    void PrintOnTo(QPainter *painter, const QRect &page, const QRect &content) override;

private:
    void adopt(AlbumPage read);
    void adoptBackground();
    void layOut(QSize size);

    QTimer m_reload; // until the window has had its new size for a moment
    CFlpPage m_page;
    bool m_isRead = false;
    QString m_loadUrl; // these four belong to the load thread while it works
    QSize m_loadSize;
    int m_loadDensity = 1;
    std::shared_ptr<const TWatermark> m_loadWatermark;
    std::optional<AlbumPage> m_loadedPage;
};

// Takes the mouse over such a page: links lead on, all else turns the leaf.
class TFlpPgWidget final : public CPgWidget
{
    Q_OBJECT
public:
    using CPgWidget::CPgWidget;

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;

private:
    QString linkAt(const QMouseEvent &event) const;
};

class TFlpPageType final : public CPluginPageFactory
{
public:
    QString GetSupportedMime() const override;
    QString GetSupportedExtensions() const override;
    CPageWidget *CreateWidget(CP *agent, int index, int width, int height) override;
    CPgWidget *CreatePgWidget(CPageWidget *page) override;
    QImage DrawFitted(const IContent *content, const QImage &background, QSize screen) override;
};
