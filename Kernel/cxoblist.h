#pragma once

#include <QList>
#include <QObject>
#include <QRecursiveMutex>

// A list that owns its objects: remove deletes an object, take hands it over to the caller.
class CXObList
{
public:
    CXObList() = default;
    virtual ~CXObList() { clear(); }
    Q_DISABLE_COPY_MOVE(CXObList)

    qsizetype count() const { return m_objects.size(); }
    bool isEmpty() const { return m_objects.isEmpty(); }
    QObject *at(qsizetype index) const { return m_objects.at(index); }
    qsizetype indexOf(const QObject *object) const { return m_objects.indexOf(object); }

    void append(QObject *object) { m_objects.append(object); }
    void insert(qsizetype index, QObject *object) { m_objects.insert(index, object); }
    QObject *take(qsizetype index) { return m_objects.takeAt(index); }
    void remove(qsizetype index) { delete m_objects.takeAt(index); }
    void clear()
    {
        while (!m_objects.isEmpty())
            delete m_objects.takeFirst();
    }

private:
    QList<QObject *> m_objects;
};

// The same for two threads. Whoever uses the list locks the mutex around it.
class CThreadList : public CXObList
{
public:
    QRecursiveMutex mutex;
};
