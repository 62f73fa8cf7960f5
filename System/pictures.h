#pragma once

#include <QCursor>
#include <QPixmap>

// The pictures built into the programs. Their names:
//   tool buttons        New_Active, New_Inactive, New_Clicked … (the 48 of the main window)
//   status bar          BatchMark
//   annotation tool     editUndo, editRedo, editCopy, editCut, editPaste, textBold, textItalic,
//                       textUnderline, textLeft, textCenter, textRight, textjustify, textBullet
//   flipping control    image_First, image_Previous, image_Next, image_Last, image_First2 … (grey)
//   dialogs             Application (80 by 80), PictureFolder, Album, NewDisc, ExistingDisc,
//                       ReplacedFile, Preview, Rotate
//   cursors             CursorTurnPage, CursorHoldCorner, CursorStackLeft, CursorStackRight,
//                       CursorZoomIn, CursorGoToLeft, CursorGoToRight
//   viewer              ImageNotFound, PageNotFound, InvalidPage, ErrorImage, ErrorFrame, Sound,
//                       Video, ThumbBackground, WebPage: in place of what cannot be shown. It
//                       reads them as files from BuiltInPicturePath
QPixmap BuiltInPicture(const QString &name);
QString BuiltInPicturePath(const QString &name);
QCursor BuiltInCursor(const QString &name); // with its hot spot
