#include "cdbuilder/format/ccdinfo.h"

#include "album/albumcipher.h"
#include "cdbuilder/format/cindralinfo.h"
#include "cdbuilder/format/cinifile.h"
#include "Kernel/programsettings.h"
#include "Lib/MD5/messagedigests.h"

#include <algorithm>

namespace cdbuilder
{

namespace
{

const QString Section = QStringLiteral("CDInfo");
const QString No = QStringLiteral("no ");

QString dateText(QDate date)
{
    return QString::asprintf("%.4d%.2d%.2d", date.year(), date.month(), date.day());
}

} // namespace

OwnerIdentity ReadOwnerIdentity()
{
    const QSettings settings = ProgramSettings();
    return {settings.value("Cindral/Owner/Company").toString(),
            settings.value("Cindral/Owner/Name").toString(),
            settings.value("Cindral/Owner/Identity", "--").toString()};
}

QString RemoveKey(const QString &line)
{
    return line.section(SealMark, 0, 0);
}

QString SealableText(QString text)
{
    std::replace_if(
        text.begin(), text.end(), [](QChar c) { return c < u' '; }, u' ');
    return text.replace(SealMark, " _key_", Qt::CaseInsensitive);
}

QDate getDateFromString(const QString &text)
{
    if (text.size() != 8)
        return QDate::currentDate();
    return {text.first(4).toInt(), text.mid(4, 2).toInt(), text.last(2).toInt()};
}

QString CCDInfo::getEncryptKey()
{
    return QString::fromLatin1(DoubledMd5(ReadOwnerIdentity().identity));
}

void CCDInfo::AddCDInfo(CIniFile &ini, const QString &keyText)
{
    const auto write = [&](const QString &key, const QString &text) {
        if (text != No)
            m_foreignRecords.remove(key);
        const QString record = QString::fromLatin1(CCipher(keyText).EncryptString(text));
        ini.WriteString(Section, key, text == No ? m_foreignRecords.value(key, record) : record);
    };
    write("CD_ID2", dateText(QDate::currentDate()));
    write("CD_ID4", m_bPassword ? "ok " + m_strPassword : No);
    write("CD_ID5",
          m_nExpiryType == 1       ? "ok A " + dateText(m_dateExpiry)
              : m_nExpiryType == 2 ? QString::asprintf("ok R %.2d", m_nExpiryDays)
                                   : No);
    write("CD_ID6", m_bEncryptAll ? "ok " : No);
    if (m_strGuid.isEmpty())
        m_strGuid = NewGuid();
    ini.WriteString(Section, "CD_ID1", m_strGuid);
}

bool CCDInfo::GetCDInfo(const CIniFile &ini, const QStringList &keyTexts)
{
    for (const QString &keyText : keyTexts) {
        *this = {};
        read(ini, keyText);
        if (m_foreignRecords.isEmpty())
            return true;
    }
    return false;
}

void CCDInfo::read(const CIniFile &ini, const QString &keyText)
{
    const auto read = [&](const QString &key) {
        QString record;
        ini.ReadString(Section, key, record);
        record = RemoveKey(record);
        const QString text = CCipher(keyText).DecryptString(record.toLatin1());
        if (!record.isEmpty() && !text.startsWith(u"ok") && !text.startsWith(u"no"))
            m_foreignRecords.insert(key, record);
        return text;
    };
    if (const QString text = read("CD_ID4"); text.startsWith("ok ") && text.size() > 3) {
        m_bPassword = true;
        m_strPassword = text.sliced(3);
    }
    if (const QString text = read("CD_ID5"); text.startsWith("ok A ")) {
        m_nExpiryType = 1;
        m_dateExpiry = getDateFromString(text.sliced(5));
    } else if (text.startsWith("ok R ")) {
        m_nExpiryType = 2;
        m_nExpiryDays = text.sliced(5).toInt();
    }
    m_bEncryptAll = read("CD_ID6").startsWith("ok");
    QString saved;
    ini.ReadString(Section, "CD_ID2", saved);
    saved = CCipher(keyText).DecryptString(RemoveKey(saved).toLatin1());
    m_dateSaved = QDate::fromString(saved, "yyyyMMdd");
    ini.ReadString(Section, "CD_ID1", m_strGuid);
    m_strGuid = RemoveKey(m_strGuid);
}

} // namespace cdbuilder
