/*
 * Keeps one running MD5 behind a flag that enforces the order of calls, and uses it to digest a
 * message fed in twice.
 */
#include "Lib/MD5/messagedigests.h"

#include <stdexcept>

void TMD5::Transform(const QByteArray &bytes)
{
    if (m_complete)
        throw std::runtime_error("Message digest already complete.");
    m_hash.addData(bytes);
}

void TMD5::UpdateString(const QString &text)
{
    Transform(text.toUtf8());
}

void TMD5::Complete()
{
    if (m_complete)
        throw std::runtime_error("Message digest already complete.");
    m_complete = true;
}

QByteArray TMD5::HexDigest() const
{
    if (!m_complete)
        throw std::runtime_error("Message digest not complete.");
    return m_hash.result().toHex();
}

QByteArray DoubledMd5(const QByteArray &bytes)
{
    TMD5 digest;
    // Feeding twice equals hashing the joined bytes without building them: "ab" gives the MD5 of
    // "abab".
    digest.Transform(bytes);
    digest.Transform(bytes);
    digest.Complete();
    return digest.HexDigest();
}
