#pragma once

#include <QDialog>

namespace cdbuilder
{

// Ask for the folder of a new CD, and for a CD project. Empty when the user cancels.
QString chooseCdFolder(QWidget *parent);
QString chooseCdProject(QWidget *parent);

// Asks at the start whether to make a new album CD or to open one.
class CDlgNewOpen final : public QDialog
{
    Q_OBJECT
public:
    explicit CDlgNewOpen(QWidget *parent);

    static constexpr int GaveWay = 2; // the result when a request of the editor comes first

    bool isNew() const { return m_isNew; }
    QString path() const { return m_path; } // of a folder, or of a project

private:
    void pushButtonNew_clicked();
    void pushButtonOnpe_clicked();

    bool m_isNew = false;
    QString m_path;
};

} // namespace cdbuilder
