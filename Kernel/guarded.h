#pragma once

#include <QMutex>

#include <utility>

// A value that one thread replaces while others read it.
template<class Value> class Guarded
{
public:
    Value get() const
    {
        const QMutexLocker lock(&m_mutex);
        return m_value;
    }
    void set(Value value)
    {
        const QMutexLocker lock(&m_mutex);
        m_value = std::move(value);
    }

private:
    mutable QMutex m_mutex;
    Value m_value;
};
