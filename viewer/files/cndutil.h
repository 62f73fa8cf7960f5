#pragma once

#include <QByteArray>
#include <QString>

// The open album's key, and what the viewer deciphers with it. While an enciphered album is open,
// everything that reads through ReadFileBytes gets its files readable. The key is written nowhere.
namespace TCNDUtil
{

// GUI thread, while no page is loading.
void SetAlbum(const QString &key, bool isEncrypted, const QString &filesFolder);
void ClearAlbum();
bool IsEncrypted();
QString GetAlbumKey();

bool IsEnciphered(const QString &path); // a file of the open album. Any thread

QString CryptString(const QString &text, const QString &key); // from Base64

// Deciphers a file into another one or in place; its date stays. False: nothing was written.
bool CryptFile(const QString &source, const QString &target, const QString &key);

} // namespace TCNDUtil
