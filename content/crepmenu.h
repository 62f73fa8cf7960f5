#pragma once

#include "content/cpgwidget.h"

#include <QPointer>

class CIdxEditWidget;
class CP;
class IBookView;
class IContent;

// The commands on one page or on the selected pages, and the menus that offer them. The one
// handler is CApplication::m_RepMenu; callers first store what a command needs here and in
// CBatch, then call the slot or fill a menu. In this base every command does nothing and every
// menu is empty.
class CRepMenu : public QObject
{
    Q_OBJECT
public:
    IBookView *m_Flipview = nullptr;
    QPointer<CPgWidget> m_ActiveWidget; // the editing widget a command was opened on, or null

    static QString getUrl(const IContent *content);
    CPgWidget *getIdxWidget() const; // m_ActiveWidget when it belongs to a generated page

    static void emptyMenu(QMenu *menu); // also of its submenus
    virtual void fillPageMenu(QMenu *, const CP & /*page*/) { }
    virtual void fillEntryMenu(QMenu *, CIdxEditWidget * /*page*/) {
    } // for CBatch's current content
    virtual void fillBookMenu(QMenu *) { } // beside the pages

public slots:
    virtual void PreviewPlay() { }
    virtual void Information() { }
    virtual void FlipToFrontCover() { }
    virtual void FlipToBackCover() { }
    virtual void FlipToOverview() { }
    virtual void FlipToContent() { }
    virtual void FlipToFirstPage() { }
    virtual void FlipToIndex() { }
    virtual void CopyPage() { }
    virtual void CopyPaste() { }
    virtual void CutPage() { }
    virtual void CutPaste() { }
    virtual void DeletePage() { }
    virtual void MovePage() { }
    virtual void EditRename() { }
    virtual void Left90() { }
    virtual void Right90() { }
    virtual void By180() { }
    virtual void OtherAngle() { }
    virtual void SizeChange() { }
    virtual void PrintPage() { }
    virtual void PrintAllPages() { }
    virtual void BatchSelect() { }
    virtual void BatchDeselect() { }
    virtual void SelectAll() { }
    virtual void DeselectAll() { }
    virtual void CutSelection() { }
    virtual void InsertPage() { }
    virtual void Paste() { }
    virtual void Annotate() { }
    virtual void MultiMediaObject() { }
    virtual void PageProperties() { }
    virtual void Centerfold() { }
    virtual void AutoFlipping() { }
    virtual void WindowFrame() { }
    virtual void Exit() { }

protected:
    void add(QMenu *menu, const QString &text, void (CRepMenu::*command)(), bool on = true);
    void addFlipTargets(QMenu *menu, bool separated); // with a line below the covers
};
