#pragma once

#include <QWidget>

class QComboBox;
class QLabel;
class QPushButton;

namespace cdbuilder
{

class CImplCindral;
class DirectoryView;
class QtFileIconView;

// The body of the main window: folders with albums on the left, the albums of the open CD project
// on the right.
class CMainImpl final : public QWidget
{
    Q_OBJECT
public:
    CMainImpl(CImplCindral *shelf, QWidget *parent);

    QtFileIconView *albums() const { return m_albums; }

public slots:
    void AddOpf();
    void RemoveOpf(); // at once: the album itself stays where it came from
    void OpfOptions();

signals:
    void albumSelected(bool isSelected);

private:
    void addLocations();
    void selChanged(int location);
    void RefreshIconView();
    void updateButtons();

    CImplCindral *m_shelf;
    QComboBox *comboBox1;
    DirectoryView *m_folders;
    QtFileIconView *m_albums;
    QPushButton *pushButton1;
    QPushButton *pushButton2;
    QLabel *Textlabel2;
};

} // namespace cdbuilder
