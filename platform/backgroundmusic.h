#pragma once

#include "platform/soundplayer.h"

#include <QElapsedTimer>
#include <QObject>
#include <QStringList>
#include <QTimer>

#include <functional>

// Plays an album's background music: the files of a list one after the other, over and over, until
// it is stopped or deleted. Files that cannot be played are left out. GUI thread only.
class CAudioPlay final : public QObject
{
    Q_OBJECT
public:
    using MakePlayer = std::function<std::unique_ptr<SoundPlayer>()>;

    explicit CAudioPlay(const QStringList &files, QObject *parent = nullptr,
                        const MakePlayer &makePlayer = SoundPlayer::create);

    void start();
    void stop(); // silent when it returns

private:
    void playNextFile();

    const QStringList m_files;
    std::unique_ptr<SoundPlayer> m_player;
    qsizetype m_next = 0;
    QTimer m_check; // whether the present file has ended
    QElapsedTimer m_sincePassBegan;
};
