#include "cdbuilder/format/cshelfinfo.h"

#include "cdbuilder/format/cinifile.h"
#include "Kernel/files.h"
#include "Lib/MD5/messagedigests.h"

namespace cdbuilder
{

void CShelfInfo::GetShelfInfo(const CIniFile &ini)
{
    QString text; // an entry without a value repeats the one before
    const auto isOn = [&](const QString &section) {
        return ini.ReadString(section, "Enabled", text) && text != u"0";
    };
    m_bSplashScreen = isOn("SplashScreen");
    if (m_bSplashScreen)
        ini.ReadInt("SplashScreen", "Interval", m_nSplashInterval);
    m_bExitSplashScreen = isOn("ExitSplashScreen");
    ini.ReadInt("Options", "convert", m_nConvert);
    ini.ReadInt("Shelf", "LayerPerShelf", m_nLayerPerShelf);
    ini.ReadInt("Shelf", "BookPerLayer", m_nBookPerLayer);
    m_CDInfo.GetCDInfo(ini);
}

void CShelfInfo::SaveShelfInfo(CIniFile &ini, const QString &keyText)
{
    if (m_bSplashScreen) {
        if (m_nSplashInterval < 0)
            m_nSplashInterval = 3;
        ini.WriteInt("SplashScreen", "Interval", m_nSplashInterval);
    }
    ini.WriteInt("SplashScreen", "Enabled", m_bSplashScreen);
    ini.WriteInt("ExitSplashScreen", "Enabled", m_bExitSplashScreen);
    ini.WriteInt("Options", "convert", m_nConvert);
    ini.WriteInt("Shelf", "LayerPerShelf", m_nLayerPerShelf);
    ini.WriteInt("Shelf", "BookPerLayer", m_nBookPerLayer);
    m_CDInfo.AddCDInfo(ini, keyText);
}

void CShelfInfo::AddKeyToMCD(CIniFile &ini)
{
    const QByteArray albumKey = CCDInfo::getEncryptKey().toLatin1();
    QByteArray covered;
    for (QString &line : ini.lines()) {
        const QString plain = RemoveKey(line);
        if (plain.contains(u"CD_KEY", Qt::CaseInsensitive))
            continue;
        const QByteArray bytes = EncodeLocalText(plain);
        if (plain.contains(u"CD_ID", Qt::CaseInsensitive))
            line = plain + SealMark + DoubledMd5(bytes + albumKey);
        covered += bytes;
    }
    ini.WriteString("CDInfo", "CD_KEY", DoubledMd5(covered));
}

} // namespace cdbuilder
