#pragma once

#include "flp/picturefiles.h"

#include <QRect>
#include <QSize>
#include <QString>

#include <optional>

class CPgWidget;
class QWidget;

// What the user chose for a picture file.
struct PictureSizeChange {
    QSize size;
    bool keepOriginal = true; // as a .bak file beside it
};

// What pages, their editors and the album commands ask of the editor's main window.
class IMainFrame
{
public:
    static IMainFrame *mainFrame; // null before the window exists and after it has gone

    virtual ~IMainFrame() = default;

    virtual QWidget *window() = 0;
    virtual QString albumPath() const = 0; // the .opf file or the folder of a folder album
    virtual void setMenuToolBarState() = 0;
    virtual bool selectObjects() const = 0; // Edit > Select Objects
    virtual bool keepAspectRatio() const = 0; // Tools > Keep Aspect Ratio when Resize Pictures

    // Opens the annotation editor over the page; rectangle in the book view's coordinates.
    virtual void EditAnnotation(CPgWidget *page, const QString &richText,
                                const QRect &annotationRect, const QString &background) = 0;
    virtual bool isAnnoEditable() const = 0; // the edit field or the tool window shows
    virtual void HideAnnotation() = 0;
    virtual void HideAnnotationByEvent() = 0;
    virtual void InsertAnnotationInPage(CPgWidget *page) = 0;
    virtual void InsertMultiMediaObject(CPgWidget *page) = 0;

    virtual void SelectedFilePreview(const QString &path) = 0;
    virtual void SelectedImageFilePrint(const QString &path) = 0;

    // Commands on the picture file of a page item. The new path, when it is empty, means that the
    // item stays as it is.
    virtual void SelectedFileInformation(const QString &path) = 0;
    virtual QString SelectedFileMoveTo(const QString &path) = 0;
    virtual QString SelectedFileRename(const QString &path) = 0;
    virtual void SelectedFileSaveAs(const QString &path) = 0;
    virtual std::optional<PictureTurn> askPictureTurn(const QString &path) = 0;
    virtual std::optional<PictureSizeChange> askPictureSize(QSize present) = 0;
};
