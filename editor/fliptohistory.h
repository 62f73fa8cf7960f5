#pragma once

#include <QList>

class IContent;

// The pages that the user has jumped to, for Flip To > Undo and Redo. Holds a reference to each of
// them. GUI thread only.
class FlipToHistory
{
public:
    FlipToHistory() = default;
    ~FlipToHistory() { clear(); }
    Q_DISABLE_COPY_MOVE(FlipToHistory)

    // Behind the last entry the content is appended. After an undo it replaces the entry that
    // follows, with keepPosition the present one, and what comes later is forgotten.
    void insert(IContent *content, bool keepPosition);
    void clear();
    void dropRemoved(const IContent *root); // contents that have left the album's tree

    bool isEmpty() const { return m_entries.isEmpty(); }
    IContent *current() const { return m_entries.value(m_position); } // null when empty
    bool canGoBack() const { return m_position > 0; }
    bool canGoForward() const { return m_position >= 0 && m_position + 1 < m_entries.size(); }
    IContent *goBack(); // the content to turn to; null at the end
    IContent *goForward();

private:
    void remove(qsizetype index);

    QList<IContent *> m_entries;
    qsizetype m_position = -1; // -1 while there are no entries
};
