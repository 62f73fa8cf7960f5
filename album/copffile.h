#pragma once

#include <QByteArray>
#include <QCoreApplication>
#include <QString>

class CopfBook;
class CopfPage;
class MovedFiles;
class QDomDocument;
class QDomElement;

// Reads and writes the package file of one book. Words the message of a failure, so that every
// program reports a damaged album in the same way.
class CopfFile
{
    Q_DECLARE_TR_FUNCTIONS(CopfFile)
public:
    explicit CopfFile(CopfBook *book); // not owned

    void init(); // empties the book

    // Adds the package to what the book holds. False, with an unchanged book, when the file
    // cannot be opened or is no well-formed XML; error() then says so.
    bool Parse(const QString &path);
    // Empty on success, else the message.
    static QString ReadDocument(const QString &path, QDomDocument &document);
    void ReadBook(const QDomDocument &document);

    // Gives every page and resource its id and replaces the file at path at one stroke. False,
    // with the old file untouched and the reason in error(), when it cannot be written.
    bool SaveToOpf(const QString &path);
    QByteArray packageText(const QString &folder); // what SaveToOpf writes into that folder

    QString error() const { return m_error; } // the message of the last failure

    // Has the package at path follow files that were renamed or moved. All else in it stays byte
    // for byte. False when it could not be written.
    static bool FollowMoves(const QString &path, const MovedFiles &files);

    // The identifier in the package element. The editor gives all its albums the same one;
    // the CD builder writes the one that it has read.
    static const QString EditorIdentifier;
    QString identifier = EditorIdentifier;

private:
    void ParseMetadata(const QDomElement &metadata);
    void ParseSpine(const QDomElement &spine, const QDomElement &manifest);

    void WriteXMetaData();
    void WriteManifest();
    void WriteManifest(const QString &id, const QString &href, const QString &mediaType);
    void WriteSpine();
    void WriteSpine(const CopfPage &page);
    void writeLine(int indent, const QString &text);

    CopfBook *m_book;
    QByteArray m_text; // the package that is being written
    QString m_folder; // where it will lie
    QString m_error;
};
