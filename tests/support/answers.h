#pragma once

#include <QAbstractButton>
#include <QApplication>
#include <QDialog>
#include <QFileDialog>
#include <QFileInfo>
#include <QLineEdit>
#include <QMessageBox>
#include <QPointer>
#include <QProgressDialog>
#include <QTimer>

#include <functional>

// Answers modal dialogs in the order in which they open, each once it shows, also one that opens
// over another. A dialog without an answer is closed and makes allAnswered false. Progress
// windows ask nothing.
class Answers
{
public:
    using Answer = std::function<void(QWidget *dialog)>;

    explicit Answers(QList<Answer> answers)
        : m_answers(std::move(answers))
        , m_answered {QApplication::activeModalWidget()}
    {
        QObject::connect(&m_timer, &QTimer::timeout, &m_timer, [this] {
            QWidget *dialog = QApplication::activeModalWidget();
            if (!dialog || m_answered.contains(dialog) || dialog->objectName() == "frmFileOperation"
                || dialog->objectName() == "Image Converting"
                || qobject_cast<QProgressDialog *>(dialog))
                return;
            m_answered += dialog;
            if (m_answers.isEmpty()) {
                m_unexpected += dialog->objectName() + dialog->windowTitle();
                dialog->close();
                return;
            }
            // A timer that still waits for the end of its call does not see the next dialog.
            QMetaObject::invokeMethod(
                dialog, [dialog, answer = m_answers.takeFirst()] { answer(dialog); },
                Qt::QueuedConnection);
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
    QList<QPointer<QWidget>> m_answered;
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

// Keeps the text of a message box, and closes it.
inline Answers::Answer readMessage(QString &text)
{
    return [&text](QWidget *dialog) {
        if (auto *box = qobject_cast<QMessageBox *>(dialog))
            text = box->text();
        dialog->close();
    };
}
