/*
 * Gives the program one shared set of texts and a colour for album settings, with no logic of its
 * own. The variables are inline, so all files that include them use the same objects. Some are
 * copies of others, and these must stay below their source, because initialisation follows the
 * order of the lines.
 */
#pragma once

#include <QColor>
#include <QString>

// Names of the album settings, default pictures (relative to the application folder) and
// defaults of the two text stamps.

inline const QString s_asLPageBkgnd = QStringLiteral("System/LeftPage.jpg");
inline const QString s_asRPageBkgnd = QStringLiteral("System/RightPage.jpg");
inline const QString s_asCenterPageBkgnd = QStringLiteral("System/CenterfoldPage.jpg");
inline const QString s_asBookBkgndJpg = QStringLiteral("System/AlbumBackground.jpg");
inline const QString s_asFrontCover = QStringLiteral("System/FrontCover.jpg");
inline const QString s_asBackCover = QStringLiteral("System/BackCover.jpg");
// Second names for the two pictures above. Each takes its text from there, so a new path is
// entered once, and moving these lines above their sources would copy strings that are not yet
// set.
inline const QString s_asLeftPageBkgnd = s_asLPageBkgnd;
inline const QString s_asRightPageBkgnd = s_asRPageBkgnd;

inline const QString b_anBmkPattern = QStringLiteral("pageno");

// Upper case here and lower case below are different names: "PAGE_BACKGROUND" does not equal
// "page_background" in a plain QString comparison, so the two constants cannot stand in for one
// another.
inline const QString asnBookBkgnd = QStringLiteral("BOOK_BACKGROUND");
inline const QString asnPageBkgnd = QStringLiteral("PAGE_BACKGROUND");
inline const QString asnInsertNewPage = QStringLiteral("INSERT_NEW_PAGE");

inline const QString asnPageInsetMeta = QStringLiteral("page_inset");
inline const QString asnBookBkgndMeta = QStringLiteral("book_background");
inline const QString asnPageBkgndMeta = QStringLiteral("page_background");
// The right page and the centerfold have names of their own beside the general "page_background".
inline const QString asnPageBgRight = QStringLiteral("right_page_background");
inline const QString asnPageBgCenter = QStringLiteral("centerfold_page_background");
inline const QString asnCoverOverhangMeta = QStringLiteral("cover_overhang_size");
inline const QString asnBookCover = QStringLiteral("book_cover");
inline const QString asnBookBinder = QStringLiteral("book_binder");
inline const QString asnAutoflip = QStringLiteral("autoflip");
inline const QString asnResize = QStringLiteral("resize");
inline const QString asnBookmark = QStringLiteral("bookmark");
inline const QString asnFileName = QStringLiteral("file_name");
inline const QString asnPageNumber = QStringLiteral("page_number");
inline const QString asnBookInset = QStringLiteral("book_inset");
inline const QString asnMarker = QStringLiteral("marker");
inline const QString attr_InsertNewPage = QStringLiteral("insert_new_page");
inline const QString attr_FlipSpeed = QStringLiteral("flip_speed");
inline const QString attr_MaxActivePages = QStringLiteral("max_active_pages");
inline const QString attr_ImagesNumber = QStringLiteral("image_number");
inline const QString attr_Annotation = QStringLiteral("annotation");
inline const QString attr_ThumbnailSize = QStringLiteral("thumbnail_size");
inline const QString attr_Misc = QStringLiteral("miscellaneous");
// These two equal the names above by construction, so a value read under one is found under the
// other.
inline const QString attr_BookBkgnd = asnBookBkgndMeta;
inline const QString attr_PageBkgnd = asnPageBkgndMeta;

// Opaque black: the highest byte of a QRgb is alpha, here FF, and red, green and blue are 0. With
// 00 in front the colour would be fully transparent.
inline constexpr QRgb c_asFontColor = 0xFF000000;
inline const QString n_asFileNamePosition = QStringLiteral("top");
inline const QString n_asFileNameAlignment = QStringLiteral("center");
inline const QString n_asPageNumberPosition = QStringLiteral("bottom");
inline const QString n_asPageNumberAlignment = QStringLiteral("center");
