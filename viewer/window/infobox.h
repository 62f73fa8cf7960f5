#pragma once

#include <QDialog>
#include <QHash>

class QLineEdit;

// What is known of a picture or a page file. Shown once, modally.
class TInfoBox final : public QDialog
{
    Q_OBJECT
public:
    explicit TInfoBox(QWidget *parent);

    void ShowPageInfo(const QString &location, const QString &size, const QString &date);
    void ShowPictureInfo(const QString &location); // a local file

private:
    void addRow(const char *name, const QString &caption);
    void set(const char *name, const QString &text); // an empty one changes nothing
    void setLocation(const QString &location);

    QWidget *Panel1;
    QWidget *btnOK;
    QHash<QString, QLineEdit *> m_fields; // by object name
};

// For a file or an address. Pictures on this computer tell more than pages.
void ShowPageInfo(const QString &location, QWidget *parent);
void ShowPictureInfo(const QString &location, QWidget *parent);
