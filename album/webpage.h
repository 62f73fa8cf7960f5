#pragma once

#include <QByteArray>
#include <QList>
#include <QString>

// Where the bytes of a web page name a file: one that it shows, or one that a link leads to.
struct WebReference {
    QString file; // full path, whether it exists or not
    qsizetype start; // of what stands for the file; a place on the page may follow
    qsizetype length;
};

// In the order of the page, without web addresses.
QList<WebReference> ReferencesOfWebPage(const QByteArray &page, const QString &folder);

// The reference on a web page for a file beside it.
QByteArray WebReferenceTo(const QString &name);

// A part of a page in the letters that the page names, or is written in.
QString DecodeWebText(const QByteArray &text, const QByteArray &page);

QString DecodeHtmlValue(QString value); // of a tag

bool isWebPage(const QString &path);
