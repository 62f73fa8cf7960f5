#pragma once

#include <QMutex>

// The program-wide mutex for counts that several threads change: idle preemption, references of
// contents, holds of documents and page agents. Never held while anything else is called.
struct InterLock {
    inline static QMutex mutex;
};
