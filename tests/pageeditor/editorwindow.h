/*
 * Gives tests a small main window around a real album: it holds the album, shows it in a
 * CCustomFlipview and passes annotation calls on to a CAnnoTool. open() fills the album under its
 * guard and then hands it to the view, after which editor() finds the widget of a visible page.
 * Where a user would be asked, the methods return public members that a test sets beforehand.
 */
#pragma once

#include "content/ccontent.h"
#include "content/ccustomopf.h"
#include "content/cflipdoc.h"
#include "content/cpagewidget.h"
#include "content/imainframe.h"
#include "flip/ccustomflipview.h"
#include "flp/cflpclipboard.h"
#include "Kernel/capplication.h"
#include "pageeditor/cflppgwidget.h"
#include "pageeditor/cpwflp.h"
#include "pageeditor/pagetypes.h"
#include "rtf/cannotool.h"
#include "rtf/rtfeditfield.h"

#include <QMainWindow>

// The part of a main window that the page editor needs: an open album, its book view and the
// annotation tool. Questions that would open a dialog are answered by members.
class EditorWindow final : public QMainWindow, public IMainFrame, public IAnnoClicks
{
public:
    EditorWindow()
    {
        // Set before the view is made, so that code run from here on finds its main frame.
        mainFrame = this;
        CApplication::setMainWidget(this);
        m_album.flipdoc()->flippingSpeed = 100;
        m_album.flipdoc()->flippingSound = false;
        view = new CCustomFlipview;
        setCentralWidget(view);
        auto *const field = new RtfEditField(view);
        field->hide();
        m_tool = new CAnnoTool(this, this);
        m_tool->doConnections(field);
    }
    ~EditorWindow() override
    {
        // The view is a child widget and is deleted by the base class, after m_album is gone. It
        // has to let go of the album here, while the album and the main frame still exist.
        view->CloseView();
        mainFrame = nullptr;
    }

    // The pages between two covers without a file.
    void open(const QString &path, const QStringList &pages)
    {
        m_path = path;
        m_album.Guard();
        const auto addCover = [&](int place, const QString &side) {
            m_album.Guarded_AddContent(nullptr, place, path + ".flp")
                ->AsObject()
                ->setPreferredSide(side);
        };
        addCover(0, "right");
        for (int page = 0; page < pages.size(); ++page)
            m_album.Guarded_AddContent(m_album.GetMainContent(), page, pages[page]);
        // The front cover is at place 0 and the main content at 1, so the back cover comes at 2.
        addCover(2, "left");
        m_album.SetStateChanges(CCustomOpf::NewMainContent);
        m_album.UnGuard();
        view->SetOpf(&m_album);
    }

    // Null while that side shows no page or one of another kind, so a test has to wait for it
    // after going to a page.
    CFlpPgWidget *editor(_ESide side) const
    {
        CPageWidget *left = nullptr;
        CPageWidget *right = nullptr;
        view->GetFaceWidgets(left, right);
        CPageWidget *const page = side == SIDE_Left ? left : right;
        return page ? qobject_cast<CFlpPgWidget *>(page->host()) : nullptr;
    }
    CAnnoTool *tool() const { return m_tool; }

    QWidget *window() override { return this; }
    QString albumPath() const override { return m_path; }
    void setMenuToolBarState() override { }
    bool selectObjects() const override { return selecting; }
    bool keepAspectRatio() const override { return keepingRatio; }

    void EditAnnotation(CPgWidget *page, const QString &richText, const QRect &annotationRect,
                        const QString &background) override
    {
        m_tool->EditAnnotation(page, richText, annotationRect, background);
    }
    bool isAnnoEditable() const override { return m_tool->isEditing(); }
    void HideAnnotation() override { m_tool->HideAnnotation(); }
    void HideAnnotationByEvent() override { m_tool->HideAnnotation(); }
    void InsertAnnotationInPage(CPgWidget *page) override
    {
        auto *const editor = static_cast<CFlpPgWidget *>(page);
        // Starts empty and at a fixed place. The field opens at once, so keys typed next go into
        // it; if no text comes, HideAnnotation() takes the item away again.
        editor->InsertAnnotation({}, {}, {40, 40, 200, 80});
        editor->slotEditAnnotation();
    }
    void InsertMultiMediaObject(CPgWidget *page) override
    {
        static_cast<CFlpPgWidget *>(page)->InsertMultiMediaObject(chosenFile);
    }

    void SelectedFilePreview(const QString &) override { }
    void SelectedFileInformation(const QString &) override { }
    QString SelectedFileMoveTo(const QString &) override { return chosenFile; }
    QString SelectedFileRename(const QString &) override { return chosenFile; }
    void SelectedFileSaveAs(const QString &) override { }
    void SelectedImageFilePrint(const QString &) override { }
    std::optional<PictureTurn> askPictureTurn(const QString &) override { return turn; }
    std::optional<PictureSizeChange> askPictureSize(QSize) override { return sizeChange; }

    void setNoteClicksOnly(bool on) override { view->setNoteClicksOnly(on); }
    bool isClickNoted() const override { return view->isClickNoted(); }

    CCustomFlipview *view = nullptr;
    bool selecting = true;
    bool keepingRatio = true;
    // One answer to three questions: which file to insert, where to move a file and how to rename
    // it.
    QString chosenFile;
    std::optional<PictureTurn> turn;
    std::optional<PictureSizeChange> sizeChange;

private:
    CCustomOpf m_album;
    QString m_path;
    CAnnoTool *m_tool = nullptr;
};
