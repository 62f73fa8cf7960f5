#pragma once

#include "viewer/album/content.h"
#include "viewer/settings/metatable.h"

#include <QHash>
#include <QString>

#include <memory>
#include <stdexcept>

class IOpfView;
class QDomElement;

// Why an album does not open; the text is for the user.
class EOpfException : public std::runtime_error
{
public:
    explicit EOpfException(const QString &message)
        : std::runtime_error(message.toStdString())
        , Message(message)
    {
    }
    const QString Message;
};

// It cannot be read, or it is not as the CD builder sealed it.
class EOpfOpenException : public EOpfException
{
public:
    EOpfOpenException(const QString &message, bool isCorrupted)
        : EOpfException(message)
        , IsCorrupted(isCorrupted)
    {
    }
    const bool IsCorrupted;
};

class EOpfParseException : public EOpfException // it is no proper package
{
    using EOpfException::EOpfException;
};

// What the user reads when a part of the album is not as it was sealed.
QString CorruptedAlbumText(const QString &part);

// The open album: its package's metadata and items. Opens only packages whose seal is intact. A new
// one brings all settings back to the user's defaults; opening lets the album change them and makes
// its files readable. One at a time, GUI thread only.
class TOpf final : public TMetaTable
{
public:
    TOpf();
    ~TOpf();
    TOpf(const TOpf &) = delete;
    TOpf &operator=(const TOpf &) = delete;

    // Throws an EOpfException; then the package is of no use. The event loop runs meanwhile,
    // without the user's input: a disc takes its time.
    void Open(const QString &location);

    QString GetFileName() const { return m_fileName; }
    QString GetUniqueId() const { return m_uniqueId; }
    bool IsNewerVersion() const { return m_isNewer; } // than the viewer: something may be missing

    const std::vector<std::unique_ptr<TContent>> &GetContents() const { return m_contents; }
    TContent *FindContent(const QString &id) const; // null when there is none

    // The value of a "cindral_..." meta. False: it is not as it was sealed. An absent one is empty
    // and intact.
    bool GetProtectedMeta(const QString &name, QString &value) const;
    // The same with the name of the watermark's picture behind it. False: that picture is missing
    // or another one. While it comes from a web server all events run: the caller has disabled its
    // window, which can be closed.
    bool GetWatermarkSpec(const QString &name, QString &value) const;

    void AddView(IOpfView *view);
    void RemoveView(IOpfView *view);

    // Adds pages before or behind an item, or at the end without one. Returns the first.
    TContent *InsertContent(const QString &href, const QString &id, const AttributeMap &attributes,
                            const QString &mediaType, const QString &anchorId, bool before,
                            const QString &postData = {}, int count = 1);
    void MoveContent(const QString &id, const QString &nextId);
    bool DeleteContent(const QString &id);
    bool SetContentHref(const QString &id, const QString &href);
    void ReplaceContent(const QString &id, const QString &href);
    void SortContents(TContent::SortKind kind, bool ascending); // the covers keep their places

    bool Modified = false;

private:
    using Manifest = QHash<QString, QDomElement>; // by id

    QByteArray load(const QString &location);
    void parse(const QByteArray &text);
    void readMetadata(const QDomElement &metadata);
    void readSpine(const QDomElement &spine, const Manifest &manifest);
    void add(std::unique_ptr<TContent> content, const QString &anchorId, bool before);
    qsizetype indexOf(const QString &id) const; // -1 when there is none

    QString m_fileName;
    QString m_uniqueId;
    bool m_isRemote = false;
    bool m_isNewer = false;
    std::vector<std::unique_ptr<TContent>> m_contents; // in the order of the spine
    std::vector<IOpfView *> m_views;
};
