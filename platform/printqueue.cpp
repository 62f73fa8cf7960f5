#include "platform/printqueue.h"

#include <QLibrary>
#include <QString>

QString printQueueError()
{
    constexpr int HighestSuccess = 0xff;
    // The library that Qt's printing has loaded: it keeps the last answer for each thread.
    QLibrary cups(QStringLiteral("cups"), 2);
    const auto lastError = reinterpret_cast<int (*)()>(cups.resolve("cupsLastError"));
    const auto text = reinterpret_cast<const char *(*)()>(cups.resolve("cupsLastErrorString"));
    if (!lastError || !text || lastError() <= HighestSuccess)
        return {};
    const QString reason = QString::fromUtf8(text());
    return reason.isEmpty() ? QString::number(lastError()) : reason;
}
