#pragma once

#include "flip/ccustomflipview.h"
#include "platform/soundplayer.h"
#include "viewer/files/slowwork.h"
#include "viewer/pages/ipagelistener.h"

class TFlipDoc;

// The book of the viewer: what its pages ask for is done here. The document is borrowed.
class TFlipView final : public CCustomFlipview, public IPageListener
{
    Q_OBJECT
public:
    explicit TFlipView(QWidget *parent);

    void SetDocument(TFlipDoc *document);

    void GoToItem(const QString &id) override;
    void FollowLink(const QString &url, const QString &target) override;
    QString TakePlace(const IContent *page) override;
    void OpenInPlace(const QString &url, const IContent *page) override;
    void PlayMediaFile(const QString &location); // once more: ends a sound
    void EndMedia();
    void ShowInformation(const QString &location) override;
    void ShowStatus(const QString &link) override;

protected:
    void HandleMouseDown(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;

private:
    void flipToPlace(const IContent *content, const QString &place);
    void playReadyFile(const QString &file); // of the clicked location
    QString shownItem() const; // of the right page, else of the left one

    TFlipDoc *m_flipDoc = nullptr;
    std::unique_ptr<SoundPlayer> m_sound; // of a page; null before the first one
    QString m_mediaLocation; // that was clicked last
    TSlowWork m_gettingMedia;
    const IContent *m_linked = nullptr; // only to compare: where the last link led
    QString m_place; // on that page
};
