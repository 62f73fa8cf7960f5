#pragma once

#include <QPixmap>
#include <QWidget>

#include <memory>

class IContent;

// Shows one picture or one page alone on the whole screen until a click or Esc. One window for the
// whole program: say what to show, then call LoadAll.
class CFullScreen final : public QWidget
{
    Q_OBJECT
public:
    // Made on first use; the main window deletes it when it goes.
    inline static std::unique_ptr<CFullScreen> m_FullScreen;

    static void setUrl(const QString &path); // a picture or page file, on black
    static void setContent(IContent *content); // on its page's background
    static void LoadAll(); // shows nothing when the file cannot be read

    // The paper of a content's first page, as large as the screen.
    static QImage PageBackground(const IContent *content, QSize screen);

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;

private:
    CFullScreen();
    static CFullScreen &window();
    void load();

    QString m_url;
    IContent *m_content = nullptr; // until it has been loaded
    QPixmap m_pixmap; // null when nothing could be loaded
};
