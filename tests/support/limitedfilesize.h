#pragma once

#include <sys/resource.h>

#include <csignal>

// While it lives, no file can be written beyond so many bytes, as on a full disk.
class LimitedFileSize
{
public:
    explicit LimitedFileSize(rlim_t bytes)
    {
        signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &m_before);
        const rlimit limit {bytes, m_before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~LimitedFileSize() { setrlimit(RLIMIT_FSIZE, &m_before); }

private:
    rlimit m_before;
};
