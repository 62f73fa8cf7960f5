/*
 * Runs CAudioPlay without sound on a FakePlayer, which notes the files it is asked to open and
 * those it starts in two global lists. A test ends a piece by calling stop() on the player, then
 * waits with the event loop running until the lists show what came next. The lists outlive the
 * players, so they are emptied before each test.
 */
#include "platform/backgroundmusic.h"

#include <QTest>

#include <utility>

namespace
{

QStringList g_asked; // files that somebody wanted to play
QStringList g_played;

// Plays every file for as long as the test wants it to.
class FakePlayer final : public SoundPlayer
{
public:
    FakePlayer() { s_player = this; }
    ~FakePlayer() override { s_player = nullptr; }

    bool open(const QString &path) override
    {
        g_asked << path;
        // An empty path marks a file that could not be opened; g_asked has it all the same,
        // g_played does not.
        m_path = path.contains("missing") ? QString() : path;
        m_isPlaying = false;
        return !m_path.isEmpty();
    }
    void playFromStart() override
    {
        g_played << m_path;
        m_isPlaying = true;
    }
    bool isFinished() const override { return !m_isPlaying; }
    void stop() override { m_isPlaying = false; }

    // The player is made inside makeFakePlayer, so this pointer is the test's way to reach it.
    inline static FakePlayer *s_player = nullptr;
    bool m_isPlaying = false;

private:
    QString m_path;
};

std::unique_ptr<SoundPlayer> makeFakePlayer()
{
    return std::make_unique<FakePlayer>();
}

} // namespace

class BackgroundMusicTest : public QObject
{
    Q_OBJECT
private slots:
    void init()
    {
        g_asked.clear();
        g_played.clear();
    }

    void playsTheListOverAndOver()
    {
        CAudioPlay music({"a.wav", "missing.wav", "b.wav"}, nullptr, makeFakePlayer);
        music.start();
        for (const QStringList &played :
             {QStringList {"a.wav"}, {"a.wav", "b.wav"}, {"a.wav", "b.wav", "a.wav"}}) {
            QTRY_COMPARE(g_played, played);
            FakePlayer::s_player->stop();
        }
        QTRY_COMPARE(g_played.size(), 4);
        music.stop();
        QVERIFY(!FakePlayer::s_player->m_isPlaying);
        // Time for a fifth piece to start, in case stop() had ended only the fourth.
        QTest::qWait(50);
        QCOMPARE(g_played.size(), 4);
    }

    void restsWhenNothingCanBePlayed()
    {
        CAudioPlay music({"missing.wav"}, nullptr, makeFakePlayer);
        music.start();
        QTRY_COMPARE(g_asked.size(), 2); // the file may come back
        QVERIFY(g_asked.size() < 10);
    }
};
QTEST_MAIN(BackgroundMusicTest)
#include "backgroundmusictest.moc"
