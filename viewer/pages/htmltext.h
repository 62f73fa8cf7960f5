#pragma once

#include <QByteArray>
#include <QList>
#include <QString>

// A web page as a QTextBrowser can show it: without scripts, and cut where it would take the
// browser too long. What the browser would forget it finds in the tool tips of the text: that of
// a link is the name of its target frame, that of an element with a command of its own is
// HtmlText::Command.
struct HtmlText {
    static const QString Command;

    QString html; // names its pictures by their places in the list, from "0" on
    QString styleSheet; // the page's colours of text and links
    struct Picture {
        QString name; // as the page has it
        bool isBackground;
        bool operator==(const Picture &) const = default;
    };
    QList<Picture> pictures;
};

// Any thread.
HtmlText HtmlForBrowser(const QByteArray &bytes);
