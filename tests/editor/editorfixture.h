#pragma once

#include "album/copffilecp.h"
#include "album/icontent.h"
#include "content/ccustomopf.h"
#include "content/generatedpages.h"
#include "content/ipluginpagefactory.h"
#include "editor/cmainframe.h"
#include "flp/cflpclipboard.h"
#include "Kernel/capplication.h"
#include "pageeditor/pagetypes.h"

#include <QAbstractButton>
#include <QDialog>
#include <QDir>
#include <QFileDialog>
#include <QFileInfo>
#include <QImage>
#include <QLineEdit>
#include <QPointer>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>

#include <functional>

// The editor's application for a test, with settings of its own.
class EditorApplication
{
public:
    EditorApplication(int &argc, char **argv)
        : m_app((qputenv("HOME", m_home.path().toUtf8()), argc), argv)
    {
        g_sCaption = "Lorvane Pro";
        ImageInitialization();
        OverviewInitialization();
        FlpInitialization();
        TocInitialization();
        IndexInitialization();
        g_pFlpClipBoard = &m_clipboard;
    }
    ~EditorApplication() { UnRegisterPageFactory(); }

private:
    QTemporaryDir m_home;
    CApplication m_app;
    CFlpClipBoard m_clipboard;
};

// Answers modal dialogs in the order in which they open, each once it shows. A dialog without an
// answer is closed and makes allAnswered false. The progress window asks nothing.
class Answers
{
public:
    using Answer = std::function<void(QWidget *dialog)>;

    explicit Answers(QList<Answer> answers)
        : m_answers(std::move(answers))
    {
        QObject::connect(&m_timer, &QTimer::timeout, &m_timer, [this] {
            QWidget *dialog = QApplication::activeModalWidget();
            if (!dialog || dialog == m_last || dialog->objectName() == "frmFileOperation")
                return;
            m_last = dialog;
            if (m_answers.isEmpty()) {
                m_unexpected += dialog->objectName() + dialog->windowTitle();
                dialog->close();
            } else {
                m_answers.takeFirst()(dialog);
            }
        });
        m_timer.start(5);
    }

    bool allAnswered() const
    {
        if (!m_unexpected.isEmpty())
            qWarning("unexpected: %s", qPrintable(m_unexpected.join(", ")));
        return m_answers.isEmpty() && m_unexpected.isEmpty();
    }

private:
    QList<Answer> m_answers;
    QStringList m_unexpected;
    QPointer<QWidget> m_last;
    QTimer m_timer;
};

// Presses the button with that text.
inline Answers::Answer press(const QString &text)
{
    return [text](QWidget *dialog) {
        for (auto *button : dialog->findChildren<QAbstractButton *>()) {
            if (button->text().remove('&') == text) {
                button->click();
                return;
            }
        }
        qWarning("no button %s", qPrintable(text));
        dialog->close();
    };
}

// Chooses files or a folder in a file dialog.
inline Answers::Answer choose(const QStringList &paths)
{
    return [paths](QWidget *widget) {
        auto *dialog = qobject_cast<QFileDialog *>(widget);
        if (!dialog) {
            widget->close();
            return;
        }
        dialog->setDirectory(QFileInfo(paths.first()).path());
        auto *name = dialog->findChild<QLineEdit *>("fileNameEdit");
        QStringList names;
        for (const QString &path : paths)
            names += paths.size() == 1 ? path : '"' + QFileInfo(path).fileName() + '"';
        name->setText(names.join(' '));
        QMetaObject::invokeMethod(dialog, "accept");
    };
}

inline void makePicture(const QString &path, QSize size = {60, 40})
{
    QDir().mkpath(QFileInfo(path).path());
    QImage picture(size, QImage::Format_RGB32);
    picture.fill(QColor::fromHsv(qHash(path) % 360, 150, 220));
    if (!picture.save(path))
        qFatal("cannot write %s", qPrintable(path));
}

inline QByteArray readFile(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray("missing");
}

inline void writeFile(const QString &path, const QByteArray &bytes)
{
    QFile file(path);
    if (!file.open(QIODevice::WriteOnly) || file.write(bytes) != bytes.size())
        qFatal("cannot write %s", qPrintable(path));
}

// File names of the album's pages, in order.
inline QStringList pageNames(const CMainFrame &window)
{
    QStringList names;
    const IContent *const main = window.document()->GetMainContent();
    for (int i = 0; i < main->getContentCount(); ++i)
        names += QFileInfo(contentUrl(main->getContent(i))).completeBaseName();
    return names;
}
