// CpwFlp: copies page files and pictures into a folder.

#include "pageeditor/cpwflp.h"

#include "flp/flpcopying.h"
#include "Kernel/files.h"

#include <QDir>
#include <QFileInfo>
#include <QHash>
#include <QSet>

#include <algorithm>

namespace
{

QString suffixOf(const QString &path)
{
    return QFileInfo(path).suffix().toLower();
}

// Two pages with the same text may name different pictures, each beside itself.
bool haveSameContent(const QString &first, const QString &second)
{
    if (!haveSameBytes(first, second))
        return false;
    if (suffixOf(first) != u"flp")
        return true;
    const QStringList ofFirst = FilesOfPage(first).value_or(QStringList());
    const QStringList ofSecond = FilesOfPage(second).value_or(QStringList());
    return std::ranges::equal(ofFirst, ofSecond, [](const QString &a, const QString &b) {
        const bool areMissing = !QFileInfo::exists(FindFile(a)) && !QFileInfo::exists(FindFile(b));
        return areMissing || haveSameBytes(FindFile(a), FindFile(b));
    });
}

// Copies files into one folder, with the progress window and the question whether to replace.
class FileCopier
{
public:
    FileCopier(const QStringList &files, const QString &folder, bool showProgress, bool askReplace)
        : m_folder(folder)
        , m_several(files.size() > 1)
        , m_askReplace(askReplace && CpwFlp::copyDialogs)
        , m_showProgress(showProgress)
    {
        qint64 bytes = 0;
        for (const QString &file : files) {
            const QFileInfo source(FindFile(file));
            bytes += source.size();
            if (isSameFile(source.absolutePath(), folder))
                keep(folder + u'/' + source.fileName());
        }
        if (CpwFlp::copyDialogs)
            CpwFlp::copyDialogs->CopyFilesInit(int(files.size()), bytes, QDir(folder).dirName());
    }
    ~FileCopier()
    {
        if (CpwFlp::copyDialogs)
            CpwFlp::copyDialogs->CopyFilesFinish();
    }
    FileCopier(const FileCopier &) = delete;
    FileCopier &operator=(const FileCopier &) = delete;

    bool stopped() const { return m_stopped; }
    const QStringList &copies() const { return m_copies; }

    // What the copy may be written as; empty when the user wants to keep what is there.
    QString targetFor(const QString &source, bool mayAsk)
    {
        const QString path = PathOfCopy(m_folder, QFileInfo(source).fileName());
        const QString target = FindFile(path);
        if (!QFileInfo::exists(target) || isSameFile(source, target))
            return target;
        if (m_askReplace && mayAsk && !m_kept.contains(target.toLower()))
            return mayReplace(target) ? target : QString();
        return haveSameContent(source, target) ? target
                                               : freeName(source, QFileInfo(path).fileName());
    }

    // The file that now stands for the source in the folder: its copy, or what the user kept
    // there. Empty when there is none. What a copied page shows comes along without a question,
    // and is not among the copies.
    QString copy(const QString &path, bool isPartOfPage = false)
    {
        const QString source = FindFile(path);
        if (const auto known = m_known.constFind(source); known != m_known.constEnd())
            return *known;
        if (!QFileInfo(source).isFile())
            return {};
        const QString target = targetFor(source, !isPartOfPage);
        if (m_stopped)
            return {};
        if (target.isEmpty()) // kept
            return m_known[source] = FindFile(PathOfCopy(m_folder, QFileInfo(source).fileName()));
        m_known[source] = target; // before the copying: a damaged page may name itself
        if (!isSameFile(source, target) && !haveSameContent(source, target)
            && !write(source, target)) {
            m_known.remove(source);
            return {};
        }
        keep(target);
        if (!isPartOfPage) {
            m_copies.append(target);
            progress(source);
        }
        return target;
    }

    // What the copied page calls the file. Without a copy of it the page is not copied either, or
    // it would seem complete; a file that was missing before stays so.
    QString copyForPage(const QString &file)
    {
        const QString name = copy(file, true);
        if (!name.isEmpty())
            return RelativeReference(QFileInfo(name).fileName());
        return m_stopped || QFileInfo(FindFile(file)).isFile() ? QString() : file;
    }

private:
    void keep(const QString &file) { m_kept.insert(file.toLower()); }

    bool mayReplace(const QString &target)
    {
        if (!m_askReplace || m_replaceAll || m_skipAll)
            return !m_skipAll;
        bool all = false;
        const auto answer = CpwFlp::copyDialogs->askReplace(target, m_several, all);
        m_stopped = answer == ICopyDialogs::Stop;
        m_replaceAll = all && answer == ICopyDialogs::Replace;
        m_skipAll = all && answer == ICopyDialogs::DontReplace;
        return answer == ICopyDialogs::Replace;
    }

    bool write(const QString &source, const QString &target)
    {
        return ReplaceIntoTrash(target, [&](const QString &path) {
            if (suffixOf(source) != u"flp")
                return copyfile(source, path) == 0;
            return CopyPageText(source, path,
                                [this](const QString &file) { return copyForPage(file); });
        });
    }

    void progress(const QString &source)
    {
        m_bytes += QFileInfo(source).size();
        if (m_showProgress && CpwFlp::copyDialogs
            && !CpwFlp::copyDialogs->CopyFilesUpdate(int(m_copies.size()) - 1, m_bytes, source))
            m_stopped = true;
    }

    // With a number before the last dot; a file with the same content is as good.
    QString freeName(const QString &source, const QString &name) const
    {
        const qsizetype dot = name.contains(u'.') ? name.lastIndexOf(u'.') : name.size();
        for (int number = 1;; ++number) {
            const QString path = FindFile(m_folder + u'/' + name.left(dot) + QString::number(number)
                                          + name.mid(dot));
            if (!QFileInfo::exists(path) || haveSameContent(source, path))
                return path;
        }
    }

    QString m_folder;
    bool m_several;
    bool m_askReplace;
    bool m_showProgress;
    bool m_replaceAll = false;
    bool m_skipAll = false;
    bool m_stopped = false;
    qint64 m_bytes = 0;
    QStringList m_copies;
    // Never replaced: what was copied, and what is to be copied and lies there already. In lower
    // case: the disk may take "a.jpg" for "A.jpg".
    QSet<QString> m_kept;
    QHash<QString, QString> m_known; // by source
};

} // namespace

QStringList CpwFlp::CopyFiles(const QStringList &files, const QString &folder, bool showProgress,
                              bool askReplace, QStringList *failed)
{
    FileCopier copier(files, folder, showProgress, askReplace);
    for (const QString &file : files) {
        const bool hasCopy = !copier.copy(file).isEmpty();
        if (copier.stopped())
            break;
        if (!hasCopy && failed)
            failed->append(file);
    }
    return copier.copies();
}
