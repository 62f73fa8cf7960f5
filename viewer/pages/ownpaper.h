#pragma once

#include "content/ccontent.h"
#include "content/cp.h"
#include "content/cpagewidget.h"
#include "viewer/files/pathutil.h"
#include "viewer/pages/albumpage.h"

// A page whose own paper may lie on the web. It is fetched when the page is loaded.
template<class Page> class WithOwnPaper : public Page
{
public:
    using Page::Page;

    void BeforeLoading() override
    {
        Page::BeforeLoading();
        const QString paper = this->Content()->getResourceFile();
        m_paper = TPathUtil::IsUrl(paper) ? paper : QString();
    }
    _ELoadStatus ThreadedLoad(ILoadThread *thread) override
    {
        if (!m_paper.isEmpty())
            m_paper = LocalFileOf(m_paper);
        return Page::ThreadedLoad(thread);
    }
    void AfterLoaded() override
    {
        const CContent &content = *this->Content()->AsObject();
        if (!m_paper.isEmpty())
            this->agent()->SetBackground(m_paper, content.backgroundTiled(),
                                         content.backgroundKind());
        Page::AfterLoaded();
    }

private:
    QString m_paper; // its address, then the copy; belongs to the load thread while it works
};
