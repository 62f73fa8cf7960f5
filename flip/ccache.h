#pragma once

#include "content/cp.h"

#include <QObject>
#include <QString>

#include <vector>

// Keeps the pages that were used last ready by holding them. Each page is listed once, with one
// hold; the oldest falls out first. The book view has five, all on the GUI thread.
class CCache : public QObject
{
    Q_OBJECT
public:
    // Enters itself in the list of the view's caches while it lives.
    CCache(QList<QObject *> *owners, int capacity, const QString &name);
    ~CCache() override;

    virtual QString Info() const = 0; // what it holds, for the developer monitor
    QString Desc() const; // name and number of pages
    QStringList lines() const; // one for each page, oldest first

    bool Exists(const CP *agent) const;
    void Prune(const CP *agent); // gives back what is held of that page
    void renew(const CP *agent); // makes it the newest
    void ReleaseItems();
    CP *GetPage(int index) const; // 0: the oldest; null outside the cache
    int count() const { return int(m_items.size()); }

    int capacity() const; // less than was set when pages are large
    void setCapacity(int capacity);
    void setPageBytes(qint64 bytes); // of the picture of one page
    bool isEnabled() const { return m_enabled; }
    void SetEnabled(bool on); // switched off it keeps nothing

protected:
    struct Item {
        CWidgetHold widget;
        CImageHold image;

        CP *agent() const { return widget ? widget.agent() : image.agent(); }
    };
    void add(Item item);

private:
    void shorten();
    int indexOf(const CP *agent) const;
    Item takeAt(int index);

    QList<QObject *> *m_owners;
    const QString m_name;
    int m_capacity;
    qint64 m_pageBytes = 0;
    bool m_enabled = true;
    std::vector<Item> m_items; // oldest first
};

class CCacheImage final : public CCache
{
public:
    using CCache::CCache;
    QString Info() const override { return QStringLiteral("Img"); }
    void Dispose(CImageHold image) { add({{}, std::move(image)}); }
};

class CCacheWidget final : public CCache
{
public:
    using CCache::CCache;
    QString Info() const override { return QStringLiteral("Wid"); }
    void Dispose(CWidgetHold widget) { add({std::move(widget), {}}); }
};

class CCacheBoth final : public CCache
{
public:
    using CCache::CCache;
    QString Info() const override { return QStringLiteral("WI"); }
    void Dispose(CWidgetHold widget, CImageHold image)
    {
        add({std::move(widget), std::move(image)});
    }
};
