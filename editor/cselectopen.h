#pragma once

#include <QDialog>

class QComboBox;
class QRadioButton;

// Asks how to begin when the editor is started without an album: with a picture folder, a blank
// album, an existing one or the sample. The result of exec is 0 when the user wants to leave.
class CSelectOpen final : public QDialog
{
    Q_OBJECT
public:
    explicit CSelectOpen(const QStringList &recentFiles, QWidget *parent = nullptr);

    // A path, "New Book" or "Sample Book"; empty when there was nothing to choose.
    QString selection() const { return m_Selection; }

    void reject() override; // also on Esc and on closing the window: asks first

    // Watches the parent window: an album that another program hands to it is a choice as well.
    bool eventFilter(QObject *watched, QEvent *event) override;

public slots:
    void btnOK();
    void btnClose();
    void btnBrowse();
    void btnMoreTips();
    void chkShowTips(bool on);

private:
    void giveWay();
    void makeTips();
    void makeNewChoices();
    void makeExistingChoices();

    QString m_Selection;
    bool m_Answered = false;
    QList<QWidget *> m_tips;
    QList<std::pair<QWidget *, QPoint>> m_places; // with the tips shown
    QRadioButton *radioButton1;
    QRadioButton *radioButton2;
    QRadioButton *radioButton3;
    QRadioButton *radioButton4;
    QComboBox *comboBox2;
};
