#pragma once

#include <QByteArray>
#include <QString>

class QDomDocument;

// Reads a package's XML, with lines in the old code page too. Empty on success, else why it is
// refused: it is not well-formed, or nested too deeply to be a package.
QString ReadPackageXml(const QByteArray &text, QDomDocument &document);

// What an attribute value stands for as it is written between its quotes. Entities that XML does
// not know stay.
QString DecodeXmlValue(const QString &written);
