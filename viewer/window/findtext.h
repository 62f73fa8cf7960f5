#pragma once

#include <QDialog>

class IContent;
class QCheckBox;
class QLineEdit;
class TFlipView;
class THtmlPage;

// Looks for a text in the annotations and web pages of the whole album, and opens the book where it
// is. Stays open beside the book.
class TFindText final : public QDialog
{
    Q_OBJECT
public:
    explicit TFindText(TFlipView &view);

private:
    void find(); // the next place behind the last one or the shown pages, round the whole book
    THtmlPage *shownWebPage() const; // where the text was found last; null: it is another page
    QList<const IContent *> pagesToSearch() const;

    TFlipView &m_view;
    QLineEdit *m_text;
    QCheckBox *m_wholeWords;
    QCheckBox *m_matchCase;
    const IContent *m_found = nullptr; // the page found last; only compared
};
