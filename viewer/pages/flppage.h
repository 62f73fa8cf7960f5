#pragma once

#include "content/cpgwidget.h"
#include "viewer/pages/albumpage.h"
#include "viewer/pages/loadedpage.h"

// A page of the album's own kind, or a picture file as a page: only shown, never changed.
class TFlpPage final : public LoadedPage<AlbumPage>
{
public:
    using LoadedPage::LoadedPage;

    QString linkAt(QPoint position) const; // full path or address; empty: none there
    QString pictureAt(QPoint position) const; // its file; empty: none there

    void OnPresenting(_ECausedBy cause, QWidget *view, bool editable, _ESide side) override;
    bool DrawOnTo(CFlipImage *target, QPoint origin, QPainter *painter) override;
    void PrintOnTo(QPainter *painter, const QRect &page, const QRect &content) override;

protected:
    std::function<AlbumPage()> reader() const override;
    void adopt(AlbumPage read) override;

private:
    bool missesWebFiles() const; // its server did not give them
    void adoptBackground();
    void layOut();

    CFlpPage m_page;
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
