#pragma once

#include <QList>
#include <QObject>
#include <QProcess>
#include <QString>

// Writes folders to CD and DVD, with the program xorriso.

struct DiscDrive {
    QString device; // /dev/sr0, or stdio:FILE for a disc image
    QString description; // for the user: vendor, product, interface
};

bool canBurnDiscs(); // xorriso is installed
QList<DiscDrive> discDrives(); // those that write CDs, and that the user may use

void openTray(const QString &device); // takes seconds
bool isDiscPresent(const QString &device);
bool isDiscBlank(const QString &device); // takes seconds; any thread

// One burn. Signals come from the event loop.
class DiscBurner final : public QObject
{
    Q_OBJECT
public:
    explicit DiscBurner(QObject *parent = nullptr);

    // What lies in the folder lies in the disc's root afterwards; hidden entries stay off the disc.
    // A disc's name has only plain letters.
    void start(const QString &device, const QString &folder, const QString &label);
    void stop(); // finished follows once the drive is free

    QString problem() const { return m_problem; } // for the user; empty when it is not known

signals:
    void writing(int percent);
    void finished(bool isDone);

private:
    void readMessages();

    QProcess m_process;
    QString m_problem;
};
