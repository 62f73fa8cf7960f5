#pragma once

#include <QFont>
#include <QLabel>
#include <QScreen>
#include <QString>

// Dialogs whose controls have fixed places. One point of text is one pixel there.

// Makes a control of the parent at that place. The name is its object name.
template<class Control> Control *makeControl(QWidget *parent, const char *name, const QRect &place)
{
    auto *control = new Control(parent);
    control->setObjectName(QLatin1StringView(name));
    control->setGeometry(place);
    return control;
}

template<class Control>
Control *makeControl(QWidget *parent, const char *name, const QRect &place, const QString &text)
{
    auto *control = makeControl<Control>(parent, name, place);
    control->setText(text);
    return control;
}

// Moves a window that is not shown yet to the middle of the screen.
inline void CenterForm(QWidget *window)
{
    window->move(window->screen()->availableGeometry().center() - window->rect().center());
}

inline void setTextSize(QWidget *control, int pixels, int weight = QFont::Normal)
{
    QFont font = control->font();
    font.setPixelSize(pixels);
    font.setWeight(QFont::Weight(weight));
    control->setFont(font);
}

// For tool tips that name a file: they would read "<b>.opf" as formatted text.
inline QString plainToolTip(const QString &text)
{
    return QStringLiteral("<p style='white-space:pre'>%1</p>").arg(text.toHtmlEscaped());
}

// Paths and names of files may be longer than the label: the middle is left out then, and the tool
// tip has it all.
inline void setFittedText(QLabel *label, const QString &text)
{
    const QString fitted =
        label->fontMetrics().elidedText(text, Qt::ElideMiddle, label->contentsRect().width());
    label->setText(fitted);
    label->setToolTip(fitted == text ? QString() : plainToolTip(text));
}

// For texts that name a file: "<b>.opf" stays as it is.
inline QLabel *makeLabel(QWidget *parent, const char *name, const QRect &place,
                         const QString &text = {}, int pixels = 12, int weight = QFont::Normal)
{
    auto *label = makeControl<QLabel>(parent, name, place);
    label->setTextFormat(Qt::PlainText);
    label->setText(text);
    setTextSize(label, pixels, weight);
    return label;
}
