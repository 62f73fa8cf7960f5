#pragma once

#include "content/cpgwidget.h"
#include "viewer/pages/htmltext.h"
#include "viewer/pages/loadedpage.h"

#include <QImage>
#include <QTextBrowser>

class IPageListener;
class QMenu;
class THtmlPage;

// A web page as it was read, with its pictures.
struct HtmlPage {
    HtmlText text;
    QList<QImage> pictures; // in the order of the text's list; null for what cannot be read
    bool hasSmallerPictures = false; // than their files, because the page was small
};

// Shows a web page within a page of the book: text, tables, pictures and links. Runs nothing and
// loads nothing but what it is given.
class TCustomWebBrowser final : public QTextBrowser
{
    Q_OBJECT
public:
    TCustomWebBrowser(QWidget *host, THtmlPage &page);

    void setPage(HtmlPage page);
    void clearSelection();
    bool hasSmallerPictures() const { return m_shown.hasSmallerPictures; }
    void print(QPainter &painter, const QRectF &target); // what is seen of it

    // The commands on the page and on what was right-clicked, with the given one among them.
    void fillMenu(QMenu *menu, QAction *centerfold);
    void PrintDocument();

protected:
    QVariant loadResource(int type, const QUrl &name) override;
    bool viewportEvent(QEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void keyReleaseEvent(QKeyEvent *event) override;

private:
    QTextFormat formatAt(QPoint position) const;
    void followLink(const QTextFormat &link);

    THtmlPage &m_page;
    HtmlPage m_shown;
    QPoint m_mouseDown;
    bool m_isSecondPress = false; // of a double-click
    QString m_link; // right-clicked, as a full path or an address, until there is a menu for it
    QString m_picture;
};

// A web page of the album.
class THtmlPage final : public LoadedPage<HtmlPage>
{
    Q_OBJECT
public:
    explicit THtmlPage(CP *agent);

    TCustomWebBrowser *browser() const; // null before the first load
    IPageListener *listener() const; // the book, while the page lies in it
    QString resolved(const QString &reference) const; // full path or address
    void PrintDocument(); // all of it, read or not
    void redrawSoon(); // after scrolling: the turning leaf shows what the user saw

    // Selects the text of the last search (TUtil::SearchText). False: there is none, or no more;
    // the next search then starts from the top.
    bool FindFirst();
    bool FindNext();

    void showLinkedPlace(); // where the link that led here wants it
    void OnPresenting(_ECausedBy cause, QWidget *view, bool editable, _ESide side) override;
    bool DrawOnTo(CFlipImage *target, QPoint origin, QPainter *painter) override;
    void PrintOnTo(QPainter *painter, const QRect &page, const QRect &content) override;

protected:
    std::function<HtmlPage()> reader() const override;
    void adopt(HtmlPage page) override;

private:
    QTimer m_redraw;
    QSize m_readFor; // the page's size when it was read
    bool m_isSought = false; // its text, as soon as it has been read
};

// Lies over such a page while it is shown, filled by the browser.
class THtmlPgWidget final : public CPgWidget
{
    Q_OBJECT
public:
    explicit THtmlPgWidget(THtmlPage *page);

    TCustomWebBrowser *browser() const { return m_browser; }
    void forward(QMouseEvent *event); // to the book: a press turns the leaf

protected:
    void resizeEvent(QResizeEvent *event) override;
    void hideEvent(QHideEvent *event) override;

private:
    TCustomWebBrowser *const m_browser;
};

class THtmlPageType final : public CPluginPageFactory
{
public:
    QString GetSupportedMime() const override;
    QString GetSupportedExtensions() const override;
    CPageWidget *CreateWidget(CP *agent, int index, int width, int height) override;
    CPgWidget *CreatePgWidget(CPageWidget *page) override;
    QImage DrawFitted(const IContent *content, const QImage &background, QSize screen) override;
};
