#pragma once

#include <QByteArray>
#include <QString>

// Fetches what lies behind web addresses. Any thread; the caller waits.
namespace THttpClient
{

inline constexpr int LongestSilence = 60'000; // ms

struct Answer {
    int status = 0; // 0: none came, not all of it, more than 1 GB, or an error
    QByteArray body;

    bool isGood() const { return status >= 200 && status < 300; }
};

// Goes along with all requests from now on, as "name: value".
void SetDefaultHeader(const QByteArray &name, const QByteArray &value);

// Asks for name and password where a server wants them; the answer is kept until the viewer ends.
// It goes on as long as something comes. On the GUI thread the user can go on meanwhile, and close
// the window.
Answer Get(const QString &url, int longestSilence = LongestSilence);

// How long a page may wait for the server of that address, in ms. 0: it is silent, which means that
// nothing at all came from it for so long, on any request. Then one caller in each pause gets a
// short time to try it again, until something comes.
int GrantWait(const QString &url, int pause = LongestSilence);

} // namespace THttpClient
