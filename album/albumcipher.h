#pragma once

#include <QByteArray>
#include <QString>

#include <array>
#include <memory>

union Symmetric_key;

// The cipher of album CDs: SAFER SK-128 blocks that are chained through a register. Every piece,
// a file or a text, begins with a fresh InitKey; within a piece, calls with whole blocks of
// 8 bytes follow on each other. An object belongs to one thread at a time.
class CQuorvexCipherMgr
{
public:
    enum Result { Done = 1, Stopped = 0, CannotRead = -2, CannotWrite = -3 };

    CQuorvexCipherMgr();
    ~CQuorvexCipherMgr();

    void InitKey(const QByteArray &key); // of any length

    // Source and target may be the same bytes.
    void EncodeBuffer(const char *source, char *target, qsizetype size);
    void DecodeBuffer(const char *source, char *target, qsizetype size);

    // The target, which may be the source, is replaced as a whole or stays as it was. A new one
    // need not be on the disk yet (see syncDisk). Stopped by a request to interrupt the thread.
    Result EncodeFile(const QString &source, const QString &target);
    Result DecodeFile(const QString &source, const QString &target);

private:
    using Step = void (CQuorvexCipherMgr::*)(const char *, char *, qsizetype);
    Result transformFile(const QString &source, const QString &target, Step step);
    void transformTail(const char *source, char *target, qsizetype size);

    std::unique_ptr<Symmetric_key> m_key;
    std::array<unsigned char, 8> m_register {};
};

// The album cipher for texts: enciphered they are Base64.
class CCipher
{
public:
    explicit CCipher(const QString &keyText) { InitKey(keyText); }
    void InitKey(const QString &keyText);

    QByteArray EncryptString(const QString &text);
    QByteArray DecryptBytes(const QByteArray &base64); // up to the first zero byte
    QString DecryptString(const QByteArray &base64); // also texts in the old code page

    void EncryptBuffer(QByteArray &bytes); // in place
    void DecryptBuffer(QByteArray &bytes);

    CQuorvexCipherMgr::Result EncryptFile(const QString &source, const QString &target);
    CQuorvexCipherMgr::Result DecryptFile(const QString &source, const QString &target);

private:
    CQuorvexCipherMgr m_engine;
};
