#include "platform/priority.h"

#include <sys/resource.h>

void runInBackground()
{
    constexpr int Nicer = 10;
    setpriority(PRIO_PROCESS, 0, Nicer); // here 0 is this thread alone
}
