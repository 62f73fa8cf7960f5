/*
 * Fills a developer's window from the album's pages and the view's three caches. RefreshView reads
 * everything anew; the Refresh button and the ticks lead to it, and so do the loader's notices
 * while prompting is on. Ticking Dynamic Loading registers the window as the application's
 * monitor, which is how those notices reach it. The window owns neither the view nor the caches,
 * but its cache ticks switch the real caches on and off.
 */
#include "flip/cfmtrace.h"

#include "content/ccustomopf.h"
#include "content/cflipdoc.h"
#include "dialogs/messages.h"
#include "flip/ccache.h"
#include "flip/ccustomflipview.h"
#include "flip/cflipobserver.h"
#include "Kernel/capp.h"
#include "Kernel/capplication.h"
#include "Kernel/cidlingserver.h"
#include "Kernel/iloadagent.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QSpinBox>

void CFmTrace::Start(CCustomFlipview *view, bool modal)
{
    // Closing the window deletes it, which also empties this QPointer, so a later call can open a
    // new one.
    if (s_FmTrace)
        return;
    s_FmTrace = new CFmTrace(view);
    s_FmTrace->setAttribute(Qt::WA_DeleteOnClose);
    s_FmTrace->setModal(modal);
    s_FmTrace->show();
}

CFmTrace::CFmTrace(CCustomFlipview *view)
    : m_Flipview(view)
    , m_Opf(view->GetOpf())
    , m_showAll(new QCheckBox("Show Wid=nil Img=nil"))
    , m_promptAfterLoading(new QCheckBox("Promp After Loading"))
    , m_preemptionCount(new QLineEdit)
    , m_loadDelay(new QSpinBox)
    , m_pages(new QListWidget)
    , m_capacity(new QLineEdit)
    , m_cachedPages(new QListWidget)
    , m_shownPages(new QListWidget)
{
    setWindowTitle("CFmTrace");
    resize(607, 603);

    auto *refresh = new QPushButton("Refresh");
    connect(refresh, &QPushButton::clicked, this, &CFmTrace::RefreshView);
    connect(m_showAll, &QCheckBox::toggled, this, &CFmTrace::RefreshView);
    auto *dynamicLoading = new QCheckBox("Dynamic Loading");
    connect(dynamicLoading, &QCheckBox::toggled, this, [this](bool on) {
        CApplication::m_app->setMonitor(on ? this : nullptr);
        RefreshView();
    });

    auto *layout = new QVBoxLayout(this);
    // The widgets are made without a parent; adding their row to the window's layout makes them
    // children of the window, which then deletes them.
    const auto addRow = [layout](std::initializer_list<QWidget *> widgets) {
        auto *row = new QHBoxLayout;
        for (QWidget *widget : widgets)
            row->addWidget(widget);
        layout->addLayout(row);
    };
    addRow({refresh});
    addRow({m_showAll, dynamicLoading, m_promptAfterLoading});
    addRow({new QLabel("Idle Scheduler Preemption Count"), m_preemptionCount,
            new QLabel("Load Delay (secs)"), m_loadDelay});
    layout->addWidget(new QLabel("Opf"));
    layout->addWidget(m_pages, 2);
    addRow({new QLabel("Flipview"), new QLabel("Capacity"), m_capacity});
    auto *caches = new QGroupBox("Cache");
    auto *cacheRow = new QHBoxLayout(caches);
    for (int index = 0; index < 3; ++index)
        cacheRow->addWidget(addCacheBox(index));
    layout->addWidget(caches);
    layout->addWidget(new QLabel("Content of Cache"));
    layout->addWidget(m_cachedPages, 1);
    layout->addWidget(new QLabel("Other Stakes in Flipview"));
    layout->addWidget(m_shownPages, 1);

    // Comes last because it writes into the lists and cache boxes made above.
    RefreshView();
}

CFmTrace::~CFmTrace()
{
    // The application must not keep a pointer to a window that is gone. At shutdown the
    // application object may have gone first.
    if (CApplication::m_app)
        CApplication::m_app->setMonitor(nullptr);
}

QCheckBox *CFmTrace::addCacheBox(int index)
{
    auto *box = new QCheckBox;
    // Set before the signal is connected, so that building the window neither switches a cache nor
    // refreshes half-made lists.
    box->setChecked(GetCache(index).isEnabled());
    connect(box, &QCheckBox::toggled, this, [this, index](bool on) {
        // Ticking or unticking a box also selects its cache as the one whose capacity and content
        // are listed.
        m_selectedCache = index;
        GetCache(index).SetEnabled(on);
        RefreshView();
    });
    m_cacheBoxes.append(box);
    return box;
}

CCache &CFmTrace::GetCache(int index) const
{
    // 0 is the view's own cache and 1 the observer's flip cache; any other index gives the widget
    // cache.
    if (index == 0)
        return m_Flipview->drawbookCache();
    if (index == 1)
        return m_Flipview->observer().flipCache();
    return m_Flipview->observer().widgetCache();
}

void CFmTrace::RefreshView()
{
    UpdatePreemptionCount(CApplication::m_app->idlingServer()->preemptionCount());
    refreshPages();
    refreshCaches();
}

void CFmTrace::refreshPages()
{
    m_pages->clear();
    if (!m_Opf)
        return;
    CFlipdoc *const book = m_Opf->flipdoc();
    for (int page = 0; page < book->pageCount(); ++page) {
        CP *const agent = book->GetPage(page);
        // The filter compares text: if Peek words this differently, empty pages are no longer
        // hidden. Pages without an agent are left out even when everything is to be shown.
        const QString line = agent ? agent->Peek(1) : QString();
        if (agent && (m_showAll->isChecked() || !line.contains("Wid=nil, Img=nil")))
            m_pages->addItem(line);
    }
}

void CFmTrace::refreshCaches()
{
    const CCache &selected = GetCache(m_selectedCache);
    m_capacity->setText(QString::number(selected.capacity()) + selected.Info());
    m_cachedPages->clear();
    m_cachedPages->addItems(selected.lines());
    for (int index = 0; index < m_cacheBoxes.size(); ++index)
        m_cacheBoxes.at(index)->setText(GetCache(index).Desc());
    m_shownPages->clear();
    m_shownPages->addItems(m_Flipview->observer().CachePeek());
}

void CFmTrace::UpdatePreemptionCount(int count)
{
    m_preemptionCount->setText(QString::number(count));
}

void CFmTrace::LoadEnded_BeforeDequeue(ILoadAgent *agent)
{
    if (m_promptAfterLoading->isChecked())
        showMessage(this, "LoadEnded\n" + agent->Peek(0), {});
}

void CFmTrace::LoadEnded_AfterDequeue()
{
    if (m_promptAfterLoading->isChecked())
        RefreshView();
}

void CFmTrace::QueueUpdated(int count)
{
    // Refreshes when the queue holds exactly one entry, not at each change of a longer queue.
    if (count == 1 && m_promptAfterLoading->isChecked())
        RefreshView();
}

int CFmTrace::LoadDelay()
{
    // The box holds seconds and the result is in milliseconds: 3 gives 3000.
    return m_loadDelay->value() * 1000;
}
