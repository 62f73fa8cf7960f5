/*
 * Enciphers and deciphers memory, files and texts with a key and a register that changes with each
 * block. InitKey sets both, and the buffer methods carry the register on, so deciphering must
 * repeat the sizes and the order of the calls that enciphered. Files pass through the same buffer
 * methods piece by piece, into a new file or a replacement of the old one. CCipher adds UTF-8 and
 * Base64 for texts, and leaves it to its caller to start each of them with InitKey.
 */
#include "album/albumcipher.h"

#include "Kernel/files.h"

#include <QFile>
#include <QSaveFile>
#include <QThread>

#include <tomcrypt.h>

#include <algorithm>

namespace
{

constexpr int BlockSize = 8;
constexpr int Rounds = 10;
// A tail can thus come only in the last piece of a file: 262144 bytes are 32768 blocks.
constexpr qint64 PieceSize = 1 << 18; // whole blocks

using Block = std::array<unsigned char, BlockSize>;

const unsigned char *bytes(const char *text)
{
    return reinterpret_cast<const unsigned char *>(text);
}

void mix(Block &block, const Block &other)
{
    std::transform(block.begin(), block.end(), other.begin(), block.begin(), std::bit_xor<>());
}

Block blockAt(const char *text)
{
    Block block;
    std::copy_n(bytes(text), BlockSize, block.begin());
    return block;
}

} // namespace

CQuorvexCipherMgr::CQuorvexCipherMgr()
    : m_key(std::make_unique<Symmetric_key>())
{
}

// Here the key's type is complete, which unique_ptr needs to delete it.
CQuorvexCipherMgr::~CQuorvexCipherMgr() = default;

void CQuorvexCipherMgr::InitKey(const QByteArray &key)
{
    hash_state hash;
    std::array<unsigned char, 32> digest;
    rmd256_init(&hash);
    rmd256_process(&hash, bytes(key.constData()), static_cast<unsigned long>(key.size()));
    rmd256_done(&hash, digest.data());
    // The digest has 32 bytes, of which the first 16 become the cipher's key.
    safer_sk128_setup(digest.data(), 16, Rounds, m_key.get());
    // The register starts as eight bytes of 0xFF enciphered with the key, so the key must be set
    // up before.
    m_register.fill(0xFF);
    safer_ecb_encrypt(m_register.data(), m_register.data(), m_key.get());
}

void CQuorvexCipherMgr::EncodeBuffer(const char *source, char *target, qsizetype size)
{
    for (; size >= BlockSize; size -= BlockSize, source += BlockSize, target += BlockSize) {
        // A copy, so that the target may overwrite the source. The register gathers all enciphered
        // blocks: after C1 and C2 it is its start ^ C1 ^ C2.
        Block block = blockAt(source);
        mix(block, m_register);
        safer_ecb_encrypt(block.data(), block.data(), m_key.get());
        mix(m_register, block);
        std::copy(block.begin(), block.end(), target);
    }
    transformTail(source, target, size);
}

void CQuorvexCipherMgr::DecodeBuffer(const char *source, char *target, qsizetype size)
{
    for (; size >= BlockSize; size -= BlockSize, source += BlockSize, target += BlockSize) {
        // Kept until the register has taken it in: both directions must mix in the enciphered
        // block, or their registers would part after the first one.
        const Block enciphered = blockAt(source);
        Block block;
        safer_ecb_decrypt(enciphered.data(), block.data(), m_key.get());
        mix(block, m_register);
        mix(m_register, enciphered);
        std::copy(block.begin(), block.end(), target);
    }
    transformTail(source, target, size);
}

// The last 1 to 7 bytes are enciphered and deciphered alike.
void CQuorvexCipherMgr::transformTail(const char *source, char *target, qsizetype size)
{
    if (size <= 0)
        return;
    Block block;
    // The enciphered register is laid over the bytes by xor, so the same step with the same
    // register brings them back. Of 20 bytes, two blocks go through the loops above and 4 bytes
    // come here.
    safer_ecb_encrypt(m_register.data(), block.data(), m_key.get());
    for (qsizetype i = 0; i < size; ++i)
        target[i] = static_cast<char>(source[i] ^ block[i]);
    mix(m_register, block);
}

CQuorvexCipherMgr::Result CQuorvexCipherMgr::EncodeFile(const QString &source,
                                                        const QString &target)
{
    return transformFile(source, target, &CQuorvexCipherMgr::EncodeBuffer);
}

CQuorvexCipherMgr::Result CQuorvexCipherMgr::DecodeFile(const QString &source,
                                                        const QString &target)
{
    return transformFile(source, target, &CQuorvexCipherMgr::DecodeBuffer);
}

CQuorvexCipherMgr::Result CQuorvexCipherMgr::transformFile(const QString &source,
                                                           const QString &target, Step step)
{
    QFile from(source);
    if (!from.open(QIODevice::ReadOnly | QIODevice::Unbuffered))
        return CannotRead;
    // A new file needs no help: syncing each of thousands would take longer than the cipher.
    QSaveFile replacement(target);
    QFile newFile(target);
    const bool isNew = !newFile.exists();
    // QSaveFile leaves an existing target alone until commit(), so the source can still be read
    // when it is the same file.
    QFileDevice &to = isNew ? static_cast<QFileDevice &>(newFile) : replacement;
    // A QSaveFile without commit() drops its temporary file by itself; a new file has to be
    // removed.
    const auto giveUp = [&](Result result) {
        if (isNew)
            newFile.remove();
        return result;
    };
    if (!to.open(QIODevice::WriteOnly | QIODevice::Unbuffered))
        return CannotWrite;
    QByteArray piece(PieceSize, Qt::Uninitialized);
    while (true) {
        if (QThread::currentThread()->isInterruptionRequested())
            return giveUp(Stopped);
        qint64 size = 0; // a read may give less than a whole piece
        // A piece cut short in the middle would get a tail there, and would be taken for the end
        // of the file.
        while (size < PieceSize) {
            const qint64 read = from.read(piece.data() + size, PieceSize - size);
            if (read < 0)
                return giveUp(CannotRead);
            if (read == 0)
                break;
            size += read;
        }
        (this->*step)(piece.constData(), piece.data(), size);
        if (to.write(piece.constData(), size) != size)
            return giveUp(CannotWrite);
        // A file of exactly 262144 bytes takes a second round with size 0, which writes nothing
        // and ends here.
        if (size < PieceSize)
            return isNew || replacement.commit() ? Done : CannotWrite;
    }
}

void CCipher::InitKey(const QString &keyText)
{
    m_engine.InitKey(keyText.toUtf8());
}

QByteArray CCipher::EncryptString(const QString &text)
{
    QByteArray result = text.toUtf8();
    EncryptBuffer(result);
    return result.toBase64();
}

QByteArray CCipher::DecryptBytes(const QByteArray &base64)
{
    // Only whole groups of four characters are decoded: of 10 characters the first 8.
    QByteArray result = QByteArray::fromBase64(base64.first(base64.size() / 4 * 4));
    DecryptBuffer(result);
    const qsizetype end = result.indexOf('\0');
    return end < 0 ? result : result.first(end);
}

QString CCipher::DecryptString(const QByteArray &base64)
{
    return DecodeLocalText(DecryptBytes(base64));
}

void CCipher::EncryptBuffer(QByteArray &bytes)
{
    // data() detaches a shared array, so other copies of it keep their bytes.
    char *data = bytes.data();
    m_engine.EncodeBuffer(data, data, bytes.size());
}

void CCipher::DecryptBuffer(QByteArray &bytes)
{
    char *data = bytes.data();
    m_engine.DecodeBuffer(data, data, bytes.size());
}

CQuorvexCipherMgr::Result CCipher::EncryptFile(const QString &source, const QString &target)
{
    return m_engine.EncodeFile(source, target);
}

CQuorvexCipherMgr::Result CCipher::DecryptFile(const QString &source, const QString &target)
{
    return m_engine.DecodeFile(source, target);
}
