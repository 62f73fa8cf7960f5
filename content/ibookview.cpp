/*
 * Climbs from an editing widget's parent to the nearest ancestor that is an IBookView, if any.
 */
#include "content/ibookview.h"

#include <QWidget>

IBookView *bookViewOf(const QWidget *editingWidget)
{
    QWidget *parent = editingWidget ? editingWidget->parentWidget() : nullptr;
    for (; parent; parent = parent->parentWidget()) {
        if (auto *view = dynamic_cast<IBookView *>(parent))
            return view;
    }
    return nullptr;
}
