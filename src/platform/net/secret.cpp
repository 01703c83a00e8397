#include "platform/net/secret.h"

#include "platform/failure.h"
#include "platform/files/disk.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/texts.h"

#include <QSaveFile>
#include <QStandardPaths>

#include <openssl/evp.h>
#include <openssl/rand.h>

namespace platform {

namespace {

const QString mark = "{AES-GCM}";
constexpr int keyLength = 32, nonceLength = 12, tagLength = 16;

unsigned char* raw(QByteArray& bytes)
{
    return reinterpret_cast<unsigned char*>(bytes.data());
}

QByteArray randomBytes(int count)
{
    QByteArray bytes(count, '\0');
    if (RAND_bytes(raw(bytes), count) != 1)
        throw Failure(text::secretNotProtected);
    return bytes;
}

QString keyFile()
{
    return QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + "/tascor/secret.key";
}

QByteArray storedKey()
{
    return readBytes(keyFile()).value_or(QByteArray());
}

QByteArray newKey()
{
    const QByteArray key = randomBytes(keyLength);
    makeFolder(folderOf(keyFile()));
    QSaveFile file(keyFile());
    if (!file.open(QIODevice::WriteOnly) || !file.setPermissions(QFile::ReadOwner | QFile::WriteOwner)
        || file.write(key) != keyLength || !file.commit())
        throw notWritten(keyFile(), file.errorString());
    return key;
}

enum Direction { opening, sealing }; // as libcrypto numbers them

/// Turns `bytes` in place; encrypting fills `tag`, decrypting checks it.
bool cipher(Direction direction, QByteArray key, QByteArray nonce, QByteArray& bytes, QByteArray& tag)
{
    const std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)> owner(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    EVP_CIPHER_CTX* const work = owner.get();
    int length = 0;
    return work && key.size() == keyLength
        && EVP_CipherInit_ex(work, EVP_aes_256_gcm(), nullptr, raw(key), raw(nonce), direction) == 1
        && EVP_CipherUpdate(work, raw(bytes), &length, raw(bytes), int(bytes.size())) == 1
        && (direction == sealing || EVP_CIPHER_CTX_ctrl(work, EVP_CTRL_GCM_SET_TAG, tagLength, raw(tag)) == 1)
        && EVP_CipherFinal_ex(work, raw(bytes) + length, &length) == 1
        && (direction == opening || EVP_CIPHER_CTX_ctrl(work, EVP_CTRL_GCM_GET_TAG, tagLength, raw(tag)) == 1);
}

}

QString protectedSecret(const QString& plain)
{
    if (plain.isEmpty())
        return {};
    const QByteArray known = storedKey();
    const QByteArray nonce = randomBytes(nonceLength);
    QByteArray bytes = plain.toUtf8();
    QByteArray tag(tagLength, '\0');
    if (!cipher(sealing, known.size() == keyLength ? known : newKey(), nonce, bytes, tag))
        throw Failure(text::secretNotProtected);
    return mark + QString::fromLatin1((nonce + tag + bytes).toBase64());
}

QString revealedSecret(const QString& stored)
{
    if (!stored.startsWith(mark))
        return stored;
    const QByteArray all = QByteArray::fromBase64(stored.mid(mark.size()).toLatin1());
    QByteArray tag = all.mid(nonceLength, tagLength);
    QByteArray bytes = all.mid(nonceLength + tagLength);
    const bool isOurs = !bytes.isEmpty() && cipher(opening, storedKey(), all.left(nonceLength), bytes, tag);
    return isOurs ? QString::fromUtf8(bytes) : QString();
}

}
