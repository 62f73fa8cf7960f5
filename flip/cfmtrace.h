#pragma once

#include "Kernel/iappmonitor.h"

#include <QDialog>
#include <QPointer>

class CCache;
class CCustomFlipview;
class CCustomOpf;
class QCheckBox;
class QLineEdit;
class QListWidget;
class QSpinBox;

// Shows developers how pages load and what the book view's caches hold. No menu opens it: call
// Start from the place that is to be watched. The view and its album must outlive the window.
class CFmTrace final : public QDialog, public IAppMonitor
{
    Q_OBJECT
public:
    static void Start(CCustomFlipview *view, bool modal); // does nothing while one is open
    ~CFmTrace() override;

    void UpdatePreemptionCount(int count) override;
    void LoadEnded_BeforeDequeue(ILoadAgent *agent) override;
    void LoadEnded_AfterDequeue() override;
    void QueueUpdated(int count) override;
    int LoadDelay() override;

private:
    explicit CFmTrace(CCustomFlipview *view);

    QCheckBox *addCacheBox(int index);
    CCache &GetCache(int index) const;
    void RefreshView();
    void refreshPages();
    void refreshCaches();

    inline static QPointer<CFmTrace> s_FmTrace;

    CCustomFlipview *m_Flipview;
    CCustomOpf *m_Opf;
    int m_selectedCache = 0;

    QCheckBox *m_showAll;
    QCheckBox *m_promptAfterLoading;
    QLineEdit *m_preemptionCount;
    QSpinBox *m_loadDelay;
    QListWidget *m_pages;
    QList<QCheckBox *> m_cacheBoxes;
    QLineEdit *m_capacity;
    QListWidget *m_cachedPages;
    QListWidget *m_shownPages;
};
