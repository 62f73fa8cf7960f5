#pragma once

#include "editor/settings/cmacattributeset.h"
#include "editor/settings/cpicpreview.h"

#include <QDialog>

#include <functional>
#include <memory>

class CBookCoverOpf;
class QAbstractButton;
class QLineEdit;

namespace Ui
{
class CMoreOptions;
}

// The Preferences: look and habits of the open book, on a page for each category. It edits copies
// only; its caller puts them into the book, and "Set All As Default" makes them the user's
// defaults. Every page shows the copies anew when it is opened and after every change.
//
// cmoreoptions.cpp       the dialog, its categories, OK, Cancel and Set All As Default
// cmoreoptionscovers.cpp covers, papers and what lies behind the book
// cmoreoptionspages.cpp  the other categories
class CMoreOptions final : public QDialog
{
    Q_OBJECT
public:
    enum Category { BookCover, PageBackground, BookBackground, Margins, Display, Audio };

    CMoreOptions(const CBookCoverOpf &album, int category, QWidget *parent);
    ~CMoreOptions() override;

    const PreferredSettings &settings() const { return m_settings; }

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void setCurrentCategory(int category);
    void storeAsDefault();

    // The controls for one of the backgrounds.
    struct BackgroundControls {
        CPicPreview *preview;
        QAbstractButton *colour;
        QAbstractButton *texture;
        QAbstractButton *chooseColour;
        QAbstractButton *browse;
        QAbstractButton *browseToTheme;
        QLineEdit *file;
    };
    void connectBackground(const BackgroundControls &controls,
                           const std::function<CBackground &()> &edited,
                           const std::function<void()> &refresh);
    static void enable(const BackgroundControls &controls, bool on);
    static void show(const BackgroundControls &controls, const CBackground &background,
                     CPicPreview::Mode mode = CPicPreview::Whole);

    void connectCovers();
    void openCovers();
    BackgroundControls coverControls() const;
    CBackground &editedCover();
    void setCoverTheme();
    void RepaintBookCover();

    void connectPapers();
    void openPapers();
    BackgroundControls paperControls() const;
    CBackground &editedPaper();
    void resetPapers();
    void RepaintPageBg();

    void connectBookBackground();
    BackgroundControls bookControls() const;
    void repaintBookBackground();

    void connectMargins();
    void showMargins();
    void RepaintPageMargin();

    void connectDisplay();
    void openDisplay();
    CTextType &editedStamp();
    void chooseFont();
    void showDisplay();

    void connectAudio();
    void addMusic();
    void removeMusic();
    void showAudio();

    void connectMiscellaneous();
    void showMiscellaneous();

    void connectAdvanced();
    void showAdvanced();

    std::unique_ptr<Ui::CMoreOptions> m_ui;
    PreferredSettings m_settings;
};
