#pragma once

#include "content/ipluginpagefactory.h"
#include "viewer/pages/ownpaper.h"

#include <QTimer>

#include <functional>
#include <optional>
#include <utility>

// A page that a load thread reads into a value, which the page then adopts and shows.
template<class Value> class LoadedPage : public WithOwnPaper<CPageWidget>
{
public:
    explicit LoadedPage(CP *agent)
        : WithOwnPaper(agent)
    {
        m_reload.setSingleShot(true);
        m_reload.setInterval(200);
        connect(&m_reload, &QTimer::timeout, this, [agent] {
            agent->Invalidate(true);
            agent->LoadWhenPossible();
        });
    }

    void BeforeLoading() final
    {
        WithOwnPaper::BeforeLoading();
        makeHost();
        m_read = reader();
    }
    _ELoadStatus ThreadedLoad(ILoadThread *thread) final
    {
        WithOwnPaper::ThreadedLoad(thread);
        m_loaded = m_read();
        return LS_Loaded;
    }
    void AfterLoaded() final
    {
        WithOwnPaper::AfterLoaded();
        if (std::optional<Value> value = std::exchange(m_loaded, std::nullopt))
            take(std::move(*value));
    }
    // For printing. A load thread may be reading the same page: its value stays untouched.
    _ELoadStatus FastLoad() final
    {
        if (!m_isRead) {
            makeHost();
            take(reader()());
        }
        return LS_Loaded;
    }

protected:
    // What reads the page as it is wanted now. It is called on any thread.
    virtual std::function<Value()> reader() const = 0;
    virtual void adopt(Value value) = 0;

    bool isRead() const { return m_isRead; }
    QSize size() const { return {width(), height()}; }
    void reloadSoon() { m_reload.start(); } // when the window has had its new size for a moment

private:
    void makeHost()
    {
        if (!host())
            PageFactory()->CreatePgWidget(this); // registers itself here
    }
    void take(Value value)
    {
        m_isRead = true;
        adopt(std::move(value));
    }

    QTimer m_reload;
    bool m_isRead = false;
    std::function<Value()> m_read; // these two belong to the load thread while it works
    std::optional<Value> m_loaded;
};
