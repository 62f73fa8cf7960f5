#pragma once

#include "cdbuilder/format/ccdinfo.h"

#include <QString>

namespace cdbuilder
{

// The settings of a CD project that hold for its whole shelf. Made afresh for each project.
struct CShelfInfo {
    void GetShelfInfo(const CIniFile &ini);
    // Gives the splash screen a time when it has none. The key is that of the records.
    void SaveShelfInfo(CIniFile &ini, const QString &keyText = CCDInfo::getEncryptKey());

    // Seals the text of a whole project; the last step before it is saved.
    static void AddKeyToMCD(CIniFile &ini);

    qint64 capacity() const { return qint64(m_nLayerPerShelf) * m_nBookPerLayer; } // albums

    bool m_bSplashScreen = false;
    int m_nSplashInterval = -1; // seconds; below 0 while nobody has set it
    QString m_strSplashPicture = QStringLiteral("./res/Splash.bmp"); // "./": the programs' folder
    bool m_bExitSplashScreen = false;
    int m_nConvert = -1;
    int m_nLayerPerShelf = 4;
    int m_nBookPerLayer = 4; // albums on one level
    CCDInfo m_CDInfo;
};

} // namespace cdbuilder
