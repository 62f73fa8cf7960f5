#pragma once

#include "cdbuilder/format/ccdinfo.h"

#include <QString>

namespace cdbuilder
{

// The settings of a CD project that hold for its whole shelf.
struct CShelfInfo {
    int capacity() const { return m_nLayerPerShelf * m_nBookPerLayer; }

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
