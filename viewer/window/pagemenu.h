#pragma once

#include "content/crepmenu.h"

class IContent;
class TMainForm;

// The commands of the viewer on its pages, and the menus that offer them. Owned by the main form.
class TPageMenu final : public CRepMenu
{
    Q_OBJECT
public:
    explicit TPageMenu(TMainForm &form);

    void fillAlbumMenu(QMenu *menu);
    void fillFlipToMenu(QMenu *menu);
    void fillShowMenu(QMenu *menu); // the commands on the whole book

    void fillPageMenu(QMenu *menu, const CP &page) override;
    void fillBookMenu(QMenu *menu) override;

    void PreviewPlay() override; // of CBatch's current content
    void Information() override;
    void FindText();
    void Centerfold() override;
    void FlipToFrontCover() override;
    void FlipToBackCover() override;
    void FlipToOverview() override;
    void FlipToContent() override;
    void FlipToFirstPage() override;
    void FlipToIndex() override;
    void AutoFlipping() override;
    void WindowFrame() override;
    void Exit() override;

private:
    QString pictureUnderPointer(const CP &page) const; // its file
    void fillPictureMenu(QMenu *menu, const QString &picture, const IContent *page);
    void preview(const QString &picture, const IContent *page);
    void print(int page);
    void flipTo(const IContent *content);
    bool isOverEmptyPage() const; // the pointer

    TMainForm &m_form;
};
