#pragma once

#include <QDate>
#include <QMap>
#include <QString>
#include <QStringList>

namespace cdbuilder
{

class CIniFile;

// Names an album CD and says what holds for the whole of it. The project file keeps this in
// records that are enciphered under the owner's key. Made afresh for each project.
struct CCDInfo {
    // The program that starts the CD knows no other keys than those of its albums.
    void AddCDInfo(CIniFile &ini, const QString &keyText = getEncryptKey());
    // With the first of the keys that fits all records. False when none does.
    bool GetCDInfo(const CIniFile &ini, const QStringList &keyTexts = {getEncryptKey()});

    // The key text of this computer's owner. Albums on a CD have the key of the owner that they
    // name themselves.
    static QString getEncryptKey();

    bool m_bPassword = false;
    QString m_strPassword;
    int m_nExpiryType = 0; // 1: at m_dateExpiry, 2: m_nExpiryDays after the first play, 0: never
    QDate m_dateExpiry;
    int m_nExpiryDays = 0;
    bool m_bEncryptAll = false; // all albums of the CD are enciphered
    QDate m_dateSaved; // the project, as its file tells
    QString m_strGuid; // of the CD; made by the first save
    // By their keys, what another owner's project says: it stays until the option is changed.
    QMap<QString, QString> m_foreignRecords;

private:
    void read(const CIniFile &ini, const QString &keyText);
};

struct OwnerIdentity {
    QString company;
    QString name;
    QString identity; // three parts, joined by "-"
};
OwnerIdentity ReadOwnerIdentity(); // from the user's settings

inline const QString SealMark = QStringLiteral(" ^key^"); // begins a line's seal tail
QString RemoveKey(const QString &line); // the text without its seal tail
// What can be sealed of a text that the user typed or pasted: one line without a mark of a seal.
QString SealableText(QString text);
QDate getDateFromString(const QString &text); // "20261224"; today for a text of another length

} // namespace cdbuilder
