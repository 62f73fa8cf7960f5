#pragma once

#include <QString>

// What the program that loaded the viewer calls the product. Set once, before any thread starts.
namespace TProductInfo
{
void SetInfo(const QString &name, const QString &edition, const QString &version,
             const QString &copyright);

QString GetProductName(); // "Unknown" until it is set
QString GetTitle(); // name, version and edition: the window's caption
QString GetFullTitle(); // the same with the name marked as registered
QString GetNameAndEdition(); // for the captions of dialogs
QString GetCopyrightText();
} // namespace TProductInfo
