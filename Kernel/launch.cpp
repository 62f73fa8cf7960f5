/*
 * The text is packed first, so one that makes no item returns LaunchTextTooLong before any program
 * is asked to start.
 */
#include "Kernel/launch.h"

#include "platform/appevents.h"

bool AppInstalled(quint32 creator)
{
    return !appevents::findApplication(creator).isEmpty();
}

int LaunchApp(quint32 creator, const QByteArray &text)
{
    const std::optional<appevents::Item> item = appevents::makeTextItem(text);
    if (!item)
        return LaunchTextTooLong;
    const appevents::Event event {appevents::CoreClass, appevents::OpenApplication, {*item}};
    return appevents::launch(creator, event) ? 0 : LaunchFailed;
}
