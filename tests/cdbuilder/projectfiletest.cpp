/*
 * Saves shelf settings to a project file and reads them back, as the same owner or as another one.
 * save() and load() open the file afresh each time, so nothing but the file carries values between
 * them. init() removes the file and resets the owner before each test. The key goes in last, after
 * every other entry, and then the file is saved.
 */
#include "cdbuilder/format/cinifile.h"
#include "cdbuilder/format/cshelfinfo.h"
#include "Kernel/programsettings.h"
#include "tests/support/files.h"

#include <QCryptographicHash>
#include <QTemporaryDir>
#include <QTest>

using namespace cdbuilder;

class ProjectFileTest : public QObject
{
    Q_OBJECT
private:
    QTemporaryDir m_folder;
    const QString m_path = m_folder.filePath("LorvaneCD.mcd");

    void save(CShelfInfo &info) const
    {
        // Opens the file that is already there, so entries of an earlier save are present when the
        // new settings are written over them.
        CIniFile ini(m_path);
        info.SaveShelfInfo(ini);
        CShelfInfo::AddKeyToMCD(ini);
        QVERIFY(ini.save());
    }
    CShelfInfo load() const
    {
        CShelfInfo info;
        info.GetShelfInfo(CIniFile(m_path));
        return info;
    }
    static void setOwner(const QString &identity)
    {
        ProgramSettings().setValue("Cindral/Owner/Identity", identity);
    }

private slots:
    void initTestCase()
    {
        // Done before the first init(), which already writes an owner into the settings.
        QSettings::setPath(QSettings::IniFormat, QSettings::UserScope, m_folder.path());
    }
    void init()
    {
        QFile::remove(m_path);
        setOwner("--");
    }

    void bytes()
    {
        CShelfInfo info;
        // A fixed id, since the digest below covers every byte of the file.
        info.m_CDInfo.m_strGuid = "{00112233-4455-6677-8899-AABBCCDDEEFF}";
        for (int i = 0; i < 2; ++i) { // saving again changes nothing
            CIniFile ini(m_path);
            info.SaveShelfInfo(ini);
            // Replaces the date just written, because the day of the test run would change the
            // digest. It has to happen before the key is added.
            ini.WriteString("CDInfo", "CD_ID2", "Lur7hPwy2gE="); // 24 December 2026
            CShelfInfo::AddKeyToMCD(ini);
            QVERIFY(ini.save());
            // The second round starts from the file of the first; the same digest shows that
            // entries were replaced and not added again.
            QCOMPARE(QCryptographicHash::hash(readFile(m_path), QCryptographicHash::Md5).toHex(),
                     "a0327cc2def9c605919b243768b89b96");
        }
    }

    void options()
    {
        CShelfInfo info;
        info.m_bSplashScreen = true;
        info.m_CDInfo.m_bPassword = true;
        info.m_CDInfo.m_strPassword = QString::fromUtf8("Нева é");
        info.m_CDInfo.m_nExpiryType = 2;
        info.m_CDInfo.m_nExpiryDays = 120;
        info.m_CDInfo.m_bEncryptAll = true;
        save(info);
        const CShelfInfo read = load();
        // Never set here: 3 is the interval that comes with the splash screen by default.
        QCOMPARE(read.m_nSplashInterval, 3);
        QCOMPARE(read.m_CDInfo.m_strPassword, info.m_CDInfo.m_strPassword);
        QCOMPARE(read.m_CDInfo.m_nExpiryType, 2);
        QCOMPARE(read.m_CDInfo.m_nExpiryDays, 120);
        QVERIFY(read.m_CDInfo.m_bPassword && read.m_CDInfo.m_bEncryptAll);
        QCOMPARE(read.m_CDInfo.m_strGuid, info.m_CDInfo.m_strGuid);

        // Saved over the first file, whose type 2 and number of days must not get in the way of
        // the date.
        info.m_CDInfo.m_nExpiryType = 1;
        info.m_CDInfo.m_dateExpiry = QDate(2031, 3, 5);
        save(info);
        QCOMPARE(load().m_CDInfo.m_dateExpiry, QDate(2031, 3, 5));
    }

    // A password that this owner's key cannot read must not turn into "no password".
    void otherOwnersRecordsStay()
    {
        CShelfInfo info;
        info.m_CDInfo.m_bPassword = true;
        info.m_CDInfo.m_strPassword = "secret";
        save(info);
        setOwner("1-2-3");
        CShelfInfo read = load();
        QVERIFY(!read.m_CDInfo.m_bPassword);
        // Saved by the other owner without a password. The record that could not be read has to
        // stay in the file, so that the first owner finds "secret" again.
        save(read);
        setOwner("--");
        QCOMPARE(load().m_CDInfo.m_strPassword, "secret");
    }
};
QTEST_APPLESS_MAIN(ProjectFileTest)
#include "projectfiletest.moc"
