#pragma once

#include "flip/ccustomflipview.h"
#include "platform/soundplayer.h"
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
    void OpenInPlace(const QString &url, const IContent *page) override;
    void PlayMediaFile(const QString &location); // once more: ends the sound
    void ShowInformation(const QString &location) override;
    void ShowStatus(const QString &link) override;

protected:
    void HandleMouseDown(QMouseEvent *event) override;

private:
    QString shownItem() const; // of the right page, else of the left one

    TFlipDoc *m_flipDoc = nullptr;
    std::unique_ptr<SoundPlayer> m_sound; // of a page; null before the first one
    QString m_soundLocation;
};
