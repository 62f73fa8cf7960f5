#pragma once

#include <QDialog>
#include <QPointer>

class QCheckBox;
class QLineEdit;
class TFlipView;
class THtmlPage;

// Looks for a text on the web pages that the book shows. Stays open beside it.
class TFindText final : public QDialog
{
    Q_OBJECT
public:
    explicit TFindText(TFlipView &view);

private:
    void find(); // the next place, on the left page first

    TFlipView &m_view;
    QLineEdit *m_text;
    QCheckBox *m_wholeWords;
    QCheckBox *m_matchCase;
    QPointer<THtmlPage> m_page; // where the text was found last; null: the search begins anew
};

// The web pages among the two that are shown.
QList<THtmlPage *> ShownWebPages(const TFlipView &view);
