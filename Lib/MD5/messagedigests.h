#pragma once

#include <QByteArray>
#include <QCryptographicHash>
#include <QString>

// MD5 of one message: any number of Transform and UpdateString calls, Complete, then HexDigest.
// Feeding after Complete and reading before it are errors of the caller and throw a
// std::runtime_error.
class TMD5
{
public:
    void Transform(const QByteArray &bytes);
    void UpdateString(const QString &text); // its UTF-8 bytes
    void Complete();
    QByteArray HexDigest() const; // 32 lower-case digits

private:
    QCryptographicHash m_hash {QCryptographicHash::Md5};
    bool m_complete = false;
};

// The digest of all seals, keys and cache names: the MD5 of the bytes followed by themselves, as
// 32 lower-case hexadecimal digits. Any thread.
QByteArray DoubledMd5(const QByteArray &bytes);
inline QByteArray DoubledMd5(const QString &text)
{
    return DoubledMd5(text.toUtf8());
}
