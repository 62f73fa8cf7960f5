#pragma once

#include <QDate>
#include <QString>

namespace cdbuilder
{

// Names an album CD and says what holds for the whole of it.
struct CCDInfo {
    bool m_bPassword = false;
    QString m_strPassword;
    int m_nExpiryType = 0; // 1: at m_dateExpiry, 2: m_nExpiryDays after the first play, 0: never
    QDate m_dateExpiry;
    int m_nExpiryDays = 0;
    bool m_bEncryptAll = false; // all albums of the CD are enciphered
};

} // namespace cdbuilder
