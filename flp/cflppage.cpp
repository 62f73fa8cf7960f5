/*
 * Reads a page file or a single picture into a list of items, lays them out for the shown size,
 * draws them and writes the page back as text. OpenFlpFile first reads, then lays out and loads
 * the pictures. Between beginEdit and endEdit the shown size is the page's own; a change of the
 * shown size ends the edit and trims the free margin. Draw uses the layout on the screen, while
 * DrawScaled works on clones and leaves the items alone. An unreadable page is drawn as a sign
 * instead of its items.
 */
#include "flp/cflppage.h"

#include "flp/cannoitem.h"
#include "flp/cimageitem.h"
#include "flp/cutil.h"
#include "flp/pagelayout.h"
#include "Kernel/files.h"
#include "Kernel/pagetext.h"
#include "Kernel/pictures.h"

#include <QDir>
#include <QFileInfo>
#include <QPainter>
#include <QTextStream>

#include <algorithm>
#include <utility>

namespace
{

bool isPictureFile(const QString &extension)
{
    return QStringList {"jpg", "jpeg", "gif", "tif", "bmp", "png"}.contains(extension);
}

// Gives -1 when the keyword is absent and 0 when it stands first, so the result has to be
// compared, not tested as true or false.
qsizetype find(const QString &text, const char *keyword)
{
    return text.indexOf(QLatin1String(keyword), 0, Qt::CaseInsensitive);
}

QImage unreadablePicture()
{
    // Made once, at the first call, and shared by later ones. If the sign's own file is missing,
    // the picture is null and its size is empty.
    static const QImage picture = [] {
        QImage sign(AppFolder() + QStringLiteral("/System/invpage.bmp"));
        if (!sign.isNull()) {
            QImage mask = sign.createHeuristicMask(true);
            mask.invertPixels(); // it says black for what is kept
            sign.setAlphaChannel(mask.convertToFormat(QImage::Format_Grayscale8));
        }
        return sign;
    }();
    return picture;
}

// Each side is replaced on its own: 0 by 600 with 800 by 500 to fall back on gives 800 by 600.
QSize orElse(QSize size, QSize other)
{
    return {size.width() > 0 ? size.width() : other.width(),
            size.height() > 0 ? size.height() : other.height()};
}

} // namespace

void CFlpPage::OpenFlpFile(const QString &path, QSize shown, int density)
{
    // Stands in until the file names a size; a page that names none keeps it.
    size = shown;
    readFile(path);
    loadItems(shown, density);
}

void CFlpPage::adopt(QSize pageSize, std::vector<std::unique_ptr<CItem>> newItems)
{
    // Neither lays the items out nor loads their pictures; loadItems does that for showing on the
    // screen.
    size = pageSize;
    items = std::move(newItems);
}

void CFlpPage::loadItems(QSize shown, int density)
{
    HandleObjectResize(shown.isEmpty() ? size : shown);
    for (const auto &item : items) {
        if (item->kind() == CItem::Picture)
            static_cast<CImageItem &>(*item).Load(density);
    }
}

void CFlpPage::readFile(const QString &path)
{
    const QFileInfo file(FindFile(path));
    // An empty path or a folder leaves a blank page, not the sign for an unreadable one.
    if (path.isEmpty() || file.isDir())
        return;
    const QString extension = file.suffix().toLower();
    fileTime = file.lastModified();
    picturePage = isPictureFile(extension);
    if ((!picturePage && extension != u"flp") || !file.isFile()) {
        setUnreadable(unreadablePicture());
    } else if (picturePage) {
        SetStandAloneImage(file.filePath());
    } else if (const auto lines = CUtil::LoadFromFile(file.filePath())) {
        // Must be set before the items are read, since their relative references are resolved
        // against it.
        folder = file.path();
        FillUpObjList(*lines);
    } else {
        setUnreadable(unreadablePicture());
    }
}

void CFlpPage::setUnreadable(const QImage &sign)
{
    m_unreadable = true;
    m_sign = sign;
    size = sign.size();
}

// Items are added in the order of the file, which is also the order of drawing, so later ones
// cover earlier ones. The order of the tests matters too: comments come first, so that tags behind
// them are not taken for items, and links come before pictures and texts, because a link encloses
// one of these.
void CFlpPage::FillUpObjList(const QStringList &lines)
{
    for (qsizetype i = 0; i < lines.size(); ++i) {
        const QString line = lines[i].trimmed();
        const auto element = [&](qsizetype start, QStringView end, bool joinWithLineFeed) {
            return CUtil::LocatePostfix(lines, i, line.mid(start), end, joinWithLineFeed);
        };
        if (find(line, "<!--") >= 0) {
            element(0, u"-->", false);
        } else if (find(line, "<HEAD>") >= 0) {
            SetPageProperties(element(0, u"</HEAD>", false));
        } else if (const qsizetype link = find(line, "<A"); link >= 0) {
            SetLinkObjects(element(link, u"</A>", true));
        } else if (const qsizetype picture = find(line, "<IMG"); picture >= 0) {
            SetImage(element(picture, u">", false), {});
        } else if (const qsizetype text = find(line, "<DIV");
                   text >= 0 && find(line, "IDBODY") < 0) {
            SetAnnotation(element(text, u"</DIV", true), {});
        }
    }
}

void CFlpPage::SetPageProperties(const QString &head)
{
    // The head has to come before the items, as their bounds are worked out with this size. A head
    // without a usable size leaves the earlier one.
    if (const QRect bounds = CUtil::GetBounds(head, size); !bounds.isEmpty())
        size = bounds.size();
    backgroundColor.clear();
    backgroundPicture.clear();
    QString background = CUtil::GetBackground(head);
    if (find(head, "BACKGROUND-COLOR") > 0) {
        // Keeps the first character and drops what follows up to a further mark: "##A8FFFF"
        // becomes "#A8FFFF". The search starts at 1, so a single leading mark stays.
        if (const qsizetype mark = background.indexOf(u'#', 1); mark > 0)
            background.remove(1, mark);
        backgroundColor = background;
    } else {
        backgroundPicture = background;
    }
}

void CFlpPage::SetLinkObjects(const QString &element)
{
    QString item = element;
    QString link;
    if (const qsizetype end = element.indexOf(u'>'); end > 0) {
        link = CUtil::GetLink(QStringView(element).sliced(1, end));
        // Leaves the first "<" in place: <A HREF="x"><IMG SRC="y"></A> turns into <<IMG
        // SRC="y"></A>. The inner tag is therefore at 1 or later, which the tests for > 0 rely on.
        item.remove(1, end);
    }
    if (find(item, "<IMG") > 0)
        SetImage(item, link);
    else if (find(item, "<DIV") > 0)
        SetAnnotation(item, link);
}

void CFlpPage::SetImage(const QString &element, const QString &link)
{
    const QString file = CUtil::GetURL(element, u"SRC");
    if (file.isEmpty())
        return;
    const QString style = CUtil::GetStyle(element);
    auto item =
        std::make_unique<CImageItem>(FindFile(fullPath(file)), CUtil::GetBounds(style, size));
    item->link = link;
    if (const QString mask = CUtil::GetURL(element, u"CROP-FILE"); !mask.isEmpty())
        item->maskFile = FindFile(fullPath(mask));
    if (QString color = CUtil::GetTag(u"TRANSPARENT-COLOR", style); !color.isEmpty()) {
        // Drops everything up to the mark; without one, indexOf gives -1 and nothing is removed.
        // Digits that cannot be read give 0, which is black.
        color.remove(0, color.indexOf(u'#') + 1);
        item->setTransparentColor(QColor(QRgb(color.toUInt(nullptr, 16))));
    }
    const auto width = [&element](QStringView name) {
        return CUtil::CheckExcept(CUtil::GetURL(element, name), 0);
    };
    // Whether there is an edge or a shadow depends on the attribute being present, apart from the
    // width it gives.
    item->setEdge(find(element, "3D-WIDTH") >= 0, width(u"3D-WIDTH"));
    item->setShadow(find(element, "SHADOW-WIDTH") >= 0, width(u"SHADOW-WIDTH"));
    item->setFrame(CUtil::GetFrame(element));
    items.push_back(std::move(item));
}

void CFlpPage::SetAnnotation(const QString &element, const QString &link)
{
    const qsizetype end = std::max<qsizetype>(element.indexOf(u'>'), 0);
    // The flags and the style are looked up in the opening tag alone, so that a word such as
    // "transparent" in the text does not change the item.
    const QString tag = element.left(end);
    const QString style = CUtil::GetStyle(tag);
    QString color = QStringLiteral("A8FFFF");
    if (QString own = CUtil::GetTag(u"BACKGROUND-COLOR", style); !own.isEmpty()) {
        if (const qsizetype mark = own.indexOf(u'#'); mark >= 0)
            own.remove(mark, 1);
        color = own;
    }

    QString text;
    QString missingSource;
    // Text within the element goes before a reference to a file.
    if (find(element, "<RTF>") >= 0) {
        text = CUtil::GetAnnoContent(element.mid(end));
    } else if (const QString source = CUtil::GetURL(tag, u"RTFSRC"); !source.isEmpty()) {
        const QString path = FindFile(fullPath(source));
        const auto content = QFileInfo(path).isFile() ? ReadPageText(path) : std::nullopt;
        text = content.value_or(QString());
        // Tests the reading, not the text: an empty file that was read is a valid empty text. For
        // a failed one the reference is kept, so that saving does not lose it.
        if (!content)
            missingSource = source;
    }

    auto item = std::make_unique<CAnnoItem>(color, text, CUtil::GetBounds(style, size));
    item->setMissingSource(missingSource);
    item->link = link;
    item->transparent = find(tag, "TRANSPARENT") > 0;
    item->translucent = find(tag, "TRANSLUCENT") > 0;
    // The item has only its RTF so far; convertAllAnnotation has to run before it can draw text.
    items.push_back(std::move(item));
}

void CFlpPage::SetStandAloneImage(const QString &path)
{
    picturePage = true;
    // The size serves for both the page and the item's bounds, so further sources are tried until
    // one gives it.
    size = PictureSize(path);
    if (!size.isValid()) // not all formats tell their size in advance
        size = LoadPagePicture(path).size;
    if (size.isEmpty())
        size = LoadPagePicture({}).size; // of the sign for a missing picture
    items.push_back(std::make_unique<CImageItem>(path, QRect(QPoint(), size)));
}

QString CFlpPage::fullPath(const QString &reference) const
{
    return QDir::isRelativePath(reference) ? folder + u'/' + reference : reference;
}

void CFlpPage::beginEdit()
{
    // With nothing shown, the test stops before the flag is set, so a later call can still begin
    // the edit. A repeated call changes nothing.
    if (m_shown.isEmpty() || std::exchange(m_isInEdit, true))
        return;
    // Has to be worked out while size is still the page's own; once it equals m_shown, the margin
    // beside the fitted page can no longer be told from it.
    const PageScale fit(m_shown, orElse(size, m_shown));
    m_margin = fit.offset.toPoint();
    if (size == m_shown)
        return;
    for (const auto &item : items)
        item->AdoptLayout();
    size = m_shown;
}

void CFlpPage::endEdit()
{
    if (!std::exchange(m_isInEdit, false))
        return;
    // From now on HandleObjectResize no longer centres a lone picture at its original size.
    m_wasEdited = true;
    for (const auto &item : items) {
        const QRect bound = item->getCurrentBound();
        // Left plus width is used because QRect::right() is one less.
        const QPoint beyond(m_shown.width() - bound.left() - bound.width(),
                            m_shown.height() - bound.top() - bound.height());
        // The margin shrinks to the free space that all items leave. With 1000 shown and a margin
        // of 100, an item 100 wide at 40 has 860 behind it, so 40 remains and the page becomes 920
        // wide.
        m_margin = {std::min({m_margin.x(), bound.left(), beyond.x()}),
                    std::min({m_margin.y(), bound.top(), beyond.y()})};
    }
    // An item that sticks out would make the margin negative and the page larger than shown.
    m_margin = {std::max(m_margin.x(), 0), std::max(m_margin.y(), 0)};
    for (const auto &item : items) {
        item->AdoptLayout();
        // The items move by the strip that is cut off at the left and top, so they keep their
        // places relative to each other.
        item->movePageBounds(-m_margin);
    }
    size = m_shown - 2 * QSize(m_margin.x(), m_margin.y());
}

void CFlpPage::HandleObjectResize(QSize shown)
{
    // The edit ends while m_shown still has the old size, to which the items' places refer. The
    // same size again leaves the edit open.
    if (shown != m_shown)
        endEdit();
    const QSize base = orElse(size, shown);
    if (!shown.isEmpty() && picturePage && items.size() == 1) {
        // A picture that is smaller than the page is not enlarged.
        CItem &picture = *items.front();
        picture.HandleObjResize(shown, base);
        // Only a picture that still fills its page counts as unedited. One of 400 by 300 shown in
        // 1000 by 700 is then placed at 300, 200, in place of the layout just made.
        const bool unedited = !m_wasEdited && picture.pageBounds() == QRect(QPoint(), base);
        if (unedited && base.width() <= shown.width() && base.height() <= shown.height()) {
            const QSize room = shown - base;
            picture.setDisplayBounds({QPoint(room.width() / 2, room.height() / 2), base});
        }
    } else if (!shown.isEmpty()) {
        // Items that come back to their own size are laid out against a page one larger, so that
        // they do not stay as they were.
        const bool comesBack = !m_shown.isEmpty() && shown == base;
        // Coming back to 800 by 600 is laid out against 801 by 601, which gets CAnnoItem past its
        // early return for a scale of 1. At the first showing the plain base is passed.
        for (const auto &item : items)
            item->HandleObjResize(shown, comesBack ? base + QSize(1, 1) : base);
    }
    m_shown = shown;
}

void CFlpPage::Draw(QPainter &painter)
{
    if (m_unreadable) {
        // A sign larger than the page gives a negative room and is cut off evenly on both sides.
        const QSize room = m_shown - m_sign.size();
        painter.drawImage(room.width() / 2, room.height() / 2, m_sign);
        return;
    }
    for (const auto &item : items)
        item->Draw(painter, m_shown);
}

void CFlpPage::DrawScaled(QPainter &painter, const QRectF &target) const
{
    if (m_unreadable) {
        painter.drawImage(target, m_sign);
        return;
    }
    const QSize own = orElse(size, m_shown.isEmpty() ? target.size().toSize() : m_shown);
    if (own.isEmpty() || target.isEmpty())
        return;
    const PageScale fit(target.size(), own);
    painter.save();
    // The offset is in units of the target, so it comes before the scaling. The clip below is in
    // units of the page and comes after it.
    painter.translate(target.topLeft() + fit.offset);
    painter.scale(fit.scale, fit.scale);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.setClipRect(QRect(QPoint(), own), Qt::IntersectClip);
    // Read after scaling, so that it covers the fit as well as any scale the painter came with;
    // pictures are loaded for the pixels they will really fill.
    const double density = painter.deviceTransform().m11();
    for (const auto &item : items) {
        const std::unique_ptr<CItem> copy = item->Clone(); // one large picture at a time
        // The clone goes back to the page's own size, because the painter does the scaling; with
        // the screen's layout the items would be scaled twice.
        copy->ResetLayout();
        copy->HandleObjResize(own, own);
        if (copy->kind() == CItem::Picture)
            static_cast<CImageItem &>(*copy).Load(density);
        copy->Draw(painter, own);
    }
    painter.restore();
}

void CFlpPage::convertAllAnnotation()
{
    for (const auto &item : items) {
        if (item->kind() == CItem::Annotation)
            static_cast<CAnnoItem &>(*item).convertRTFFile();
    }
}

QString CFlpPage::toText() const
{
    QString text;
    QTextStream stream(&text);
    // Sides that the page does not name are filled in from the shown size.
    const QSize own = orElse(size, m_shown);
    stream << "<!-- Version 1.0 -->\r\n<FLP>\r\n<HEAD>\r\n{width:" << own.width()
           << ";height:" << own.height();
    // Only one background is written, and a colour goes before a picture.
    if (!backgroundColor.isEmpty())
        stream << ";background-color: " << (backgroundColor.startsWith(u'#') ? "" : "#")
               << backgroundColor;
    else if (!backgroundPicture.isEmpty())
        stream << ";background-image: url<" << backgroundPicture << '>';
    stream << "}\r\n</HEAD>\r\n<BODY>\r\n";
    for (const auto &item : items)
        item->WriteObject(stream, folder);
    stream << "</BODY>\r\n</FLP>\r\n";
    return text;
}

QImage CFlpPage::GetFlpImage(const QString &path, const QImage &background, QSize size)
{
    CFlpPage page;
    // Set before reading, as the size for a page that names none.
    page.size = background.isNull() ? size : background.size();
    page.readFile(path.trimmed());
    // DrawnOn expects finished rich text. Pictures need no such step here, since DrawScaled loads
    // them for each clone.
    page.convertAllAnnotation();
    return page.DrawnOn(background, size);
}

QImage CFlpPage::DrawnOn(const QImage &background, QSize wanted) const
{
    constexpr QSize Largest(8192, 8192); // a damaged file may ask for more
    QSize drawn = wanted.isEmpty() ? size : wanted;
    // Each side is limited to the background: 1000 by 500 wanted on 800 by 600 gives 800 by 500.
    if (!background.isNull())
        drawn = drawn.isEmpty() ? background.size() : drawn.boundedTo(background.size());
    if (drawn.isEmpty())
        return {};
    drawn = drawn.boundedTo(Largest);

    QImage image(drawn, QImage::Format_RGB32);
    // Qt returns a null image when the memory cannot be had; the caller gets it as it is.
    if (image.isNull())
        return image;
    image.fill(Qt::white);
    QPainter painter(&image);
    const QSize margin = background.size() - drawn;
    // The background is centred and not scaled: if it is 800 wide and 600 are drawn, it starts at
    // -100 and loses 100 on each side.
    if (!background.isNull())
        painter.drawImage(-margin.width() / 2, -margin.height() / 2, background);
    DrawScaled(painter, image.rect());
    return image;
}
