#pragma once

#include <QByteArray>
#include <QByteArrayList>
#include <QString>

#include <optional>

// The seal of packages on album CDs (".opx"). The CD builder writes it, the viewer opens only
// albums whose seal is intact. It is the package text with these additions:
//
//   href = "a.jpg" key = "DIGEST"        over the href, the file's size and a salt
//   content = "VALUE ^key^ DIGEST"       in the metas "cindral_...", some of them enciphered
//   <meta name = "opf_key" content = "DIGEST"/>   over all other lines but the first
//
// All digests are doubled MD5s. Each rule is one function here for both programs. Files are read
// as they lie on the disc, enciphered or not. Any thread.

inline constexpr char IntegritySalt[] = "12345678";
inline constexpr char ValueKeyText[] = "903-1720-475"; // of the cipher for meta values

// The lines of a file; CR LF, LF and CR end one.
QByteArrayList TextLines(const QByteArray &text);

// An entity text of a sealed href. It is no XML: "&quote;" is known, "&quot;" is not.
QString DecodeURL(QString text);

// The first "href" of a text, when it begins an attribute.
struct SealedHref {
    QByteArray raw; // as written between the quotes
    QString path; // of the file it names
    qsizetype end; // place behind the closing quote
};
std::optional<SealedHref> GetURL(const QByteArray &text);

// The pictures that a page file places, as it names them. Only a "src" on the line of "<img" or
// on the next one counts: stored seals depend on it.
QStringList ReadFlp(const QByteArray &pageText);

// What a file counts in the seal: its size and those of the pictures that a page file places,
// each -1 when it is missing. An address or an absolute path is never on the CD.
qint64 SealedSize(const QString &path, const QString &packageFolder);

QByteArray HrefKey(const QByteArray &rawHref, qint64 size);

// Whether the album's other lines are as they were sealed.
bool HasIntactText(const QByteArray &packageText);
// The first href whose file has another size than when it was sealed, or that has no key.
std::optional<QString> FindChangedFile(const QByteArray &packageText, const QString &packageFolder);

// The content of a sealed meta, as XML readers give it. Without any content it is intact.
struct SealedValue {
    QString value;
    bool isIntact;
};
SealedValue ReadSealedValue(const QString &name, const QString &content);
bool IsEncipheredMeta(const QString &name);

// A "cindral_..." meta in a line of the package.
struct OptionLine {
    QString name; // lower case
    qsizetype place; // of the content as written
    qsizetype length;
};
std::optional<OptionLine> GetCindralInfo(const QByteArray &line);

// Writes sealed packages.
class CKeyMaker
{
public:
    // The files may still lie in another folder beside the package than in the one that the
    // package names (see packagefolder.h).
    explicit CKeyMaker(const QString &packagePath, const QString &newFilesFolder = {});

    // The sealed text. It replaces an earlier seal of the package digest. Nothing for a text that
    // is no package.
    std::optional<QByteArray> AddKey(const QByteArray &packageText) const;

    // The lines of a sealed package as they were before. Sealing them again gives the same text.
    static QByteArrayList OpenOpx(const QByteArray &sealedText);

private:
    QString m_folder;
    QString m_filesName; // of the folder that the package names
    QString m_newFilesName; // of the one where the files lie
};

inline constexpr char CoverPicture[] = "__cover__.bmp"; // the album on the shelf

// Which files stay as they are in an album whose files are enciphered.
bool StaysPlain(const QString &fileName);

// The album's watermark in its files folder. The package's identifier cannot lead elsewhere.
QString WatermarkFileName(const QString &identifier);

// The name of a page's picture in the CD's folder "Overview", from the page file's path.
QString OverviewPictureName(const QString &pagePath);
