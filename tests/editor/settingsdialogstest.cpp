/*
 * Opens the settings dialogs of an album, works their controls by object name and checks what
 * reaches the album, the configuration file or the viewer. init() gives each test a new folder, a
 * configuration without saved settings and a window on six imported pictures, so the tests don't
 * build on one another. Apart from the flipping control, the dialogs block their caller, so a test
 * prepares its Answers before it calls the slot that opens one; prefer() does this for the
 * Preferences.
 */
#include "editorfixture.h"

#include "album/copffilecp.h"
#include "album/settingsnames.h"
#include "content/ccontent.h"
#include "content/cflipdoc.h"
#include "editor/cmainframeimp.h"
#include "editor/settings/cmacattributeset.h"
#include "editor/settings/cmoreoptions.h"
#include "editor/settings/frmautoflippingoption.h"
#include "editor/settings/frmflippingcontrol.h"
#include "flip/ccustomflipview.h"
#include "flip/cflipobserver.h"
#include "Kernel/cinifile.h"
#include "Kernel/files.h"
#include "platform/backgroundmusic.h"

#include <QColorDialog>
#include <QLabel>
#include <QListWidget>
#include <QRadioButton>
#include <QScrollBar>
#include <QSpinBox>
#include <QStackedWidget>

// The dialogs for the settings of the open album, over a picture folder of six pages.
class SettingsDialogsTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<QTemporaryDir> m_folder;
    std::unique_ptr<CMainFrame> m_window;

    QString path(const QString &name) const { return m_folder->filePath(name); }
    const CBookSettings &album() const { return *m_window->document()->flipdoc(); }
    CContent *page(int index) const
    {
        return m_window->document()->GetMainContent()->getContent(index)->AsObject();
    }
    bool isModified() const { return m_window->provider()->getOpfFile()->IsModified(); }
    const CAudioPlay *player() const { return m_window->findChild<CAudioPlay *>(); }

    // A missing control ends the whole program through qFatal(), so callers may use the result
    // without a null check.
    template<class Widget> static Widget *get(const QWidget *dialog, const char *name)
    {
        auto *const found = dialog->findChild<Widget *>(name);
        if (!found)
            qFatal("no control %s", name);
        return found;
    }
    // Acts like a user's click: a check box is toggled, not set, so the outcome depends on its
    // state before, and a disabled button does nothing.
    static void click(const QWidget *dialog, const char *name)
    {
        get<QAbstractButton>(dialog, name)->click();
    }
    static void select(const QWidget *dialog, const char *list, int row)
    {
        get<QListWidget>(dialog, list)->setCurrentRow(row);
    }
    // Return in a dialog usually presses the default button. Here it has to stay with the list, so
    // the dialog must still be open afterwards.
    static void openCategory(const QWidget *dialog, int category)
    {
        auto *const categories = get<QListWidget>(dialog, "lstCategories");
        categories->setCurrentRow(category);
        QTest::keyClick(categories, Qt::Key_Return);
        QVERIFY(dialog->isVisible());
    }

    static Answers::Answer chooseColour(const QColor &colour)
    {
        return [colour](QWidget *dialog) {
            auto *const chooser = qobject_cast<QColorDialog *>(dialog);
            chooser->setCurrentColor(colour);
            chooser->accept();
        };
    }
    // Runs the Preferences; the further answers are for what opens over them.
    void prefer(const Answers::Answer &edit, const QList<Answers::Answer> &further = {})
    {
        Answers answers(QList<Answers::Answer> {edit} + further);
        m_window->slotOptionsMoreOptions();
        QVERIFY(answers.allAnswered());
    }

private slots:
    // Runs before each test and each of its data rows. The configuration file has to be gone
    // before Reset(), so that the defaults don't take up what an earlier test stored there.
    void init()
    {
        m_folder = std::make_unique<QTemporaryDir>();
        QFile::remove(GetConfigFile());
        s_DefaultAttributeSet->Reset();
        for (const char *name : {"A", "B", "C", "D", "E", "F"})
            makePicture(path(QString("Trip/%1.jpg").arg(name)));
        m_window = showMainWindow();
        m_window->commands()->impFolderOpen(false, path("Trip"), false);
        // The import is not what the tests ask about; from here isModified() reports what happened
        // to the album afterwards.
        m_window->setModified(false);
    }
    void cleanup() { m_window.reset(); }

    void autoFlipInterval_data()
    {
        QTest::addColumn<QString>("interval");
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("stored");
        const auto row = [](auto rule, auto interval, auto text, auto stored) {
            QTest::newRow(rule) << interval << text << stored;
        };
        // The bar reaches from 1000 to 60000 milliseconds. The label still shows the album's own
        // value, 0 or 65 seconds, but OK stores the nearest end of the bar. A value within the bar
        // keeps its text, including the ms suffix.
        row("below the bar", "0", "0 sec", "1000");
        row("with a fraction", "5500ms", "5.5 sec", "5500ms");
        row("a minute", "60000ms", "1 min", "60000ms");
        row("beyond the bar", "65000ms", "65 sec", "60000");
    }
    void autoFlipInterval()
    {
        QFETCH(QString, interval);
        m_window->document()->flipdoc()->autoFlipInterval = interval;
        QString text;
        Answers answers({[&](QWidget *dialog) {
            text = get<QLabel>(dialog, "lblInterval")->text();
            click(dialog, "btnOK");
        }});
        m_window->slotOptionsAutoFlipping();
        QTEST(text, "text");
        QTEST(album().autoFlipInterval, "stored");
        QCOMPARE(isModified(), album().autoFlipInterval != interval);
    }

    void autoFlipDefaults()
    {
        CIniFile::WritePrivateProfileString("Options", "autoflip", "autoflip TRUE 1 2 3000",
                                            GetConfigFile());
        s_DefaultAttributeSet->Reset();
        const QString before = album().autoFlipDirection;
        Answers answers({[](QWidget *dialog) {
            click(dialog, "rbFromBack");
            click(dialog, "rbRepeat");
            // The bar counts in tenths of a second: 45 is stored as 4500 milliseconds.
            get<QScrollBar>(dialog, "scbInterval")->setValue(45);
            // Saving the defaults takes effect at once and survives Cancel, which in turn keeps
            // the choices out of the open album.
            click(dialog, "btnSetDefault");
            click(dialog, "btnCancel");
        }});
        m_window->slotOptionsAutoFlipping();
        QString stored;
        CIniFile::GetPrivateProfileString("Options", "autoflip", {}, stored, GetConfigFile());
        QCOMPARE(stored, "autoflip TRUE 2 1 4500");
        QCOMPARE(album().autoFlipDirection, before);
        QVERIFY(!isModified());
    }

    void navigator()
    {
        CCustomFlipview &book = *m_window->bookView();
        const int last = book.pageCount() - 1;
        m_window->slotToolsFlippingControl();
        auto *const control = m_window->findChild<frmFlippingControl *>();
        // Returns the number shown right after the click, without waiting for pages to turn. The
        // label runs ahead of the book, which is therefore checked with QTRY_COMPARE.
        const auto press = [&](const char *button) {
            click(control, button);
            return get<QLabel>(control, "lblPageNum")->text().toInt();
        };
        // From the cover, page 0, Next opens the spread with page 1 on the left, and the label
        // shows 2.
        QCOMPARE(press("btnNext"), 2);
        QTRY_COMPARE(book.spread().left(), 1);
        QCOMPARE(press("btnPrev"), 0);
        QCOMPARE(press("btnPrev"), 0);
        QCOMPARE(press("btnLast"), last);
        QCOMPARE(press("btnNext"), last);
        QCOMPARE(press("btnFirst"), 0);
        QTRY_COMPARE(book.spread().right(), 0);

        auto *const bar = get<QScrollBar>(control, "sclbarControl");
        // While the slider is held, moving it changes just the label; the book turns on release.
        // Page 3 is odd and therefore lands on the left.
        bar->setSliderDown(true);
        bar->setSliderPosition(3);
        QCOMPARE(get<QLabel>(control, "lblPageNum")->text(), "3");
        QTRY_COMPARE(book.spread().right(), 0);
        bar->setSliderDown(false);
        QTRY_COMPARE(book.spread().left(), 3);
        control->close();
    }

    void coverTheme()
    {
        // Both rounds make the same choice and differ in the closing button. Cancel comes first,
        // while the covers are still the original ones.
        const auto chooseTheme = [](const char *end) {
            return [end](QWidget *dialog) {
                select(dialog, "lstCovePage", 1);
                select(dialog, "lstFrontBack", 3);
                click(dialog, end);
            };
        };
        const auto file = [this](IContent *cover) { return cover->getResourceFile(); };
        const CIndexOpf &document = *m_window->document();
        const QString before = file(document.frontCover());
        prefer(chooseTheme("btnCancel"));
        QCOMPARE(file(document.frontCover()), before);
        QVERIFY(!isModified());
        prefer(chooseTheme("btnOk"));
        QCOMPARE(file(document.frontCover()), AppFolder() + "/Template/cfFur.jpg");
        QCOMPARE(file(document.backCover()), AppFolder() + "/Template/cbFur.jpg");
        QVERIFY(isModified());
    }

    void categoryMark()
    {
        prefer([](QWidget *dialog) {
            const auto *const list = get<QListWidget>(dialog, "lstCategories");
            const auto *const pages = get<QStackedWidget>(dialog, "stack");
            const auto centre = [list](int row) {
                return list->visualItemRect(list->item(row)).center();
            };
            // The visible page, the current row and the selection are separate states in Qt and
            // can drift apart, so all three have to agree.
            const auto showsMarked = [&](int row) {
                return pages->currentIndex() == row && list->currentRow() == row
                    && list->item(row)->isSelected();
            };
            // A point in the empty space below the entries, near the lower left corner. In an
            // ordinary list a click there clears the selection, and a Control click on the
            // selected entry toggles it off.
            const QPoint beside = list->viewport()->rect().bottomLeft() + QPoint(9, -9);
            QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, centre(1));
            QVERIFY(showsMarked(1));
            QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, beside);
            QVERIFY(showsMarked(1));
            QTest::mouseClick(list->viewport(), Qt::LeftButton, Qt::ControlModifier, centre(1));
            QVERIFY(showsMarked(1));
            // The mouse slips onto the next entry.
            QTest::mousePress(list->viewport(), Qt::LeftButton, {}, centre(2));
            // Built by hand to carry the left button as held, which makes the move a drag;
            // NoButton says that no button changes state.
            QMouseEvent slip(QEvent::MouseMove, centre(3), list->viewport()->mapToGlobal(centre(3)),
                             Qt::NoButton, Qt::LeftButton, {});
            QCoreApplication::sendEvent(list->viewport(), &slip);
            QTest::mouseRelease(list->viewport(), Qt::LeftButton, {}, centre(3));
            QVERIFY(showsMarked(2));
            click(dialog, "btnCancel");
        });
    }

    void papers()
    {
        prefer(
            [](QWidget *dialog) {
                openCategory(dialog, CMoreOptions::PageBackground);
                click(dialog, "rbClrBackground");
                click(dialog, "btnChooseClr");
                // The colour was chosen before this row is selected. Ticking the box here makes
                // this entry follow it, so both sides turn red while the centerfold keeps its
                // texture.
                select(dialog, "lstPages", 1);
                QVERIFY(!get<QAbstractButton>(dialog, "CheckBox9")->isChecked());
                click(dialog, "CheckBox9");
                click(dialog, "btnOk");
            },
            {chooseColour(Qt::red)});
        // kindOrColour holds either a colour or a kind such as Texture. An opaque colour has its
        // top bit set and is negative as an int, hence the cast to QRgb.
        QCOMPARE(QRgb(album().leftPageBackground->kindOrColour), 0xFFFF0000);
        QCOMPARE(QRgb(album().rightPageBackground->kindOrColour), 0xFFFF0000);
        QCOMPARE(album().centerfoldPageBackground->kindOrColour, CBackground::Texture);
        QVERIFY(page(0)->GetContentChange()); // thumbnails show the paper
    }

    void margins_data()
    {
        QTest::addColumn<QList<int>>("percents"); // top, bottom, inner, outer
        QTest::addColumn<QRect>("left");
        QTest::addColumn<int>("right");
        const auto row = [](auto name, const QList<int> &percents, QRect left, int right) {
            QTest::newRow(name) << percents << left << right;
        };
        // The figures fit a preview page of 175 by 210 with fractions cut off. For the wide foot,
        // the left frame starts at 2% of 175 = 3.5, so 3, and 7% of 210 = 14.7, so 14. It is 100 -
        // 14 - 2 = 84% wide, 147, and 100 - 7 - 25 = 68% high, 142.8, so 142. The right frame
        // starts at the inner margin, 14% of 175 = 24.5, so 24.
        row("standard", {5, 8, 3, 3}, {5, 10, 164, 182}, 5);
        row("wide spine", {10, 12, 20, 4}, {7, 21, 133, 163}, 35);
        row("wide foot", {7, 25, 14, 2}, {3, 14, 147, 142}, 24);
    }
    void margins()
    {
        QFETCH(QList<int>, percents);
        QRect left;
        int right = 0;
        prefer([&](QWidget *dialog) {
            openCategory(dialog, CMoreOptions::Margins);
            // ScrollBar3 to ScrollBar6 stand for top, bottom, inner and outer, the order of
            // percents. The preview follows the values at once, so its geometry is read before OK.
            for (int i = 0; i < 4; ++i)
                get<QSpinBox>(dialog, qPrintable(QString("ScrollBar%1").arg(i + 3)))
                    ->setValue(percents[i]);
            left = get<QWidget>(dialog, "frameLeftMargin")->geometry();
            right = get<QWidget>(dialog, "frameRightMargin")->x();
            click(dialog, "btnOk");
        });
        QTEST(left, "left");
        QTEST(right, "right");
        const CPageInset &margins = *album().pageInset;
        QCOMPARE(QList<double>({margins.top, margins.bottom, margins.inner, margins.outer}),
                 QList<double>({percents[0] / 100.0, percents[1] / 100.0, percents[2] / 100.0,
                                percents[3] / 100.0}));
    }

    void stamps()
    {
        const CBookSettings &settings = album();
        settings.fileNameStamp->shown = false;
        prefer([](QWidget *dialog) {
            openCategory(dialog, CMoreOptions::Display);
            click(dialog, "chkDisplayFilename");
            click(dialog, "rbWithExtension");
            select(dialog, "lstType", 1);
            QVERIFY(get<QWidget>(dialog, "chkBorder")->isHidden());
            click(dialog, "chkTransparent");
            click(dialog, "btnOk");
        });
        QVERIFY(album().fileNameStamp->shown && album().fileNameStamp->extension);
        QVERIFY(album().fileNameStamp->transparent);
        QVERIFY(!album().pageNumberStamp->transparent);
    }

    // A font that is not installed here keeps its name.
    void stampFont()
    {
        QFont font("Not Installed Anywhere", 11);
        m_window->document()->flipdoc()->pageNumberStamp->setFont(&font);
        prefer(
            [](QWidget *dialog) {
                openCategory(dialog, CMoreOptions::Display);
                select(dialog, "lstType", 1);
                click(dialog, "btnFont");
                click(dialog, "btnOk");
            },
            {press("OK")});
        // The font dialog was confirmed without a choice. family() gives the name that was asked
        // for, not the installed substitute Qt draws with, so the comparison shows whether the
        // name was kept.
        QCOMPARE(album().pageNumberStamp->font->family(), font.family());
    }

    void music_data()
    {
        QTest::addColumn<bool>("on");
        QTest::addColumn<QStringList>("files");
        QTest::addColumn<bool>("continues");
        // a.wav and b.wav are set up in this order. Names differing in case count as the same
        // list, so the player stays; a changed order brings a new player, and switching off leaves
        // none.
        QTest::newRow("same but for letter case") << true << QStringList {"A.WAV", "b.wav"} << true;
        QTest::newRow("another order") << true << QStringList {"b.wav", "a.wav"} << false;
        QTest::newRow("switched off") << false << QStringList {"a.wav", "b.wav"} << false;
    }
    void music()
    {
        QFETCH(bool, on);
        QFETCH(QStringList, files);
        QFETCH(bool, continues);
        CMiscellaneous &music = *m_window->document()->flipdoc()->miscellaneous;
        music.backgroundMusic = true;
        music.musicFiles = QStringList {path("a.wav"), path("b.wav")};
        m_window->setAudioEnabled();
        // QPointer turns null when the player is deleted, which tells a player that continues from
        // a new one in its place.
        const QPointer<const CAudioPlay> former = player();
        for (const QString &file : files)
            writeFile(path(file), {});
        prefer(
            [on](QWidget *dialog) {
                openCategory(dialog, CMoreOptions::Audio);
                for (int i = 0; i < 2; ++i) {
                    // Row 0 twice: once the first entry is gone, the second has moved up.
                    select(dialog, "lstMusicList", 0);
                    click(dialog, "btnRemoveMusic");
                }
                click(dialog, "btnAddMusic");
                if (!on)
                    click(dialog, "chkAudio");
                click(dialog, "btnOk");
            },
            {choose({path(files[0]), path(files[1])})});
        QCOMPARE(former != nullptr, continues);
        QCOMPARE(player() != nullptr, on);
    }

    void caches()
    {
        const auto capacities = [this] {
            CFlipObserver &observer = m_window->bookView()->observer();
            return QList {observer.widgetCache().capacity(), observer.flipCache().capacity()};
        };
        const auto write = [](const QString &key, const QString &text) {
            CIniFile::WritePrivateProfileString("Options", key, text, GetConfigFile());
            s_DefaultAttributeSet->Reset();
        };
        const QList<int> before = capacities();
        // Cancel leaves the running caches alone although the file already has new numbers. OK
        // applies them, but 25 and 3 are not taken as they stand: both capacities become 10. With
        // the entries emptied, they are 6 and 20.
        write(attr_MaxActivePages, "MaxActivePages 25");
        write(attr_ImagesNumber, "ImageNumber 3");
        prefer(press("Cancel"));
        QCOMPARE(capacities(), before);
        prefer(press("OK"));
        QCOMPARE(capacities(), QList({10, 10}));
        write(attr_MaxActivePages, {});
        write(attr_ImagesNumber, {});
        prefer(press("OK"));
        QCOMPARE(capacities(), QList({6, 20}));
    }

    void pageProperties()
    {
        page(0)->setBackground({}, false, int(0xFFFF0000));
        m_window->bookView()->ResetToPage(page(0)->getAuxData());
        Answers answers({[](QWidget *dialog) {
            QVERIFY(get<QRadioButton>(dialog, "PageBgColor")->isChecked());
            click(dialog, "PageBgDefault");
            click(dialog, "PagePosRight");
            click(dialog, "PageOK");
        }});
        const int before = page(0)->getAuxData();
        // slotEditLeftPageProperty() works on the left page of the open spread, so the page must
        // have an odd number. Moving it to the right side gives it the next, even number.
        QVERIFY(before % 2 != 0); // a left page
        m_window->slotEditLeftPageProperty();
        QVERIFY(answers.allAnswered());
        QCOMPARE(page(0)->getPageBackground(), "");
        QCOMPARE(page(0)->getPreferredSide(), 1);
        QCOMPARE(page(0)->getAuxData(), before + 1);
        QVERIFY(isModified());
    }

    void pageColourCancelled()
    {
        m_window->bookView()->ResetToPage(page(0)->getAuxData());
        Answers answers({[](QWidget *dialog) {
                             click(dialog, "PageBgColor");
                             // Cancelling the colour chooser, the second answer, takes the choice
                             // back to the default before the click returns. OK then has nothing
                             // to store.
                             QVERIFY(get<QRadioButton>(dialog, "PageBgDefault")->isChecked());
                             click(dialog, "PageOK");
                         },
                         press("Cancel")});
        m_window->slotEditLeftPageProperty();
        QVERIFY(answers.allAnswered());
        QVERIFY(!isModified());
    }
};

int main(int argc, char **argv)
{
    EditorApplication app(argc, argv);
    installDefaultSettings();
    SettingsDialogsTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "settingsdialogstest.moc"
