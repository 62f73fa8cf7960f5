#pragma once

#include <memory>

class QString;

// Plays one sound file at a time, WAV or MP3. GUI thread only. Silent where there is no sound
// device.
class SoundPlayer
{
public:
    static std::unique_ptr<SoundPlayer> create();
    virtual ~SoundPlayer() = default;

    virtual bool open(const QString &path) = 0; // false when it cannot be played
    virtual void playFromStart() = 0; // at full volume, returns at once
    virtual bool isFinished() const = 0; // also true when nothing is open
    virtual void stop() = 0;
};
