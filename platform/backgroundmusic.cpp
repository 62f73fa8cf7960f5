/*
 * Plays a list of files in a loop by polling: a timer asks the player every 20 ms whether it has
 * finished, and playNextFile then opens the next file that can be played.
 */
#include "platform/backgroundmusic.h"

namespace
{

constexpr int CheckInterval = 20; // ms, also the gap between two files
constexpr int ShortestPass = 500; // ms: a list without a playable file must not keep us busy

} // namespace

CAudioPlay::CAudioPlay(const QStringList &files, QObject *parent, const MakePlayer &makePlayer)
    : QObject(parent)
    , m_files(files)
    , m_player(makePlayer())
{
    m_check.setInterval(CheckInterval);
    connect(&m_check, &QTimer::timeout, this, [this] {
        if (m_player->isFinished())
            playNextFile();
    });
}

void CAudioPlay::start()
{
    if (m_files.isEmpty())
        return;
    m_next = 0;
    // Without a running clock the first pass begins at once, even right after an earlier start.
    m_sincePassBegan.invalidate();
    playNextFile();
    m_check.start();
}

void CAudioPlay::stop()
{
    m_check.stop();
    m_player->stop();
}

void CAudioPlay::playNextFile()
{
    for (; m_next < m_files.size(); ++m_next) {
        if (m_next == 0) {
            // Returning leaves m_next at 0, so the following checks try again until 500 ms have
            // passed.
            if (m_sincePassBegan.isValid() && !m_sincePassBegan.hasExpired(ShortestPass))
                return;
            m_sincePassBegan.start();
        }
        if (m_player->open(m_files.at(m_next))) {
            m_player->playFromStart();
            break;
        }
    }
    // With three files, index 2 gives 3 < 3, so the list begins again at 0. A pass that ran off
    // the end also lands here.
    m_next = m_next + 1 < m_files.size() ? m_next + 1 : 0;
}
