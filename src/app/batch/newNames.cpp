#include "batch/newNames.h"

#include "dialogs/KXDialogs.h"
#include "picturefiles/KXTypeIdentifier.h"
#include "resources/KXSLocalization.h"

#include <QFileInfo>

#include <set>

namespace {

enum Choice { KeepBoth, Replace, Stop };

class NewNames {
public:
    NewNames(const std::vector<BatchItem>& items, const KXBatchOptions& options);
    std::optional<QString> pathFor(const BatchItem& item, int index); // none: stop

private:
    bool isTaken(const QString& path) const;
    bool isFree(const QString& path) const { return !isTaken(path) && !QFileInfo::exists(path); }
    QString numbered(const QString& path) const;
    Choice choiceAbout(const QString& path);

    const KXBatchOptions& m_options;
    const QString m_ending;
    // Photographs and new files, in small letters: not every disk keeps "A.JPG" apart from "a.jpg".
    std::set<QString> m_taken;
    std::optional<Choice> m_choiceForAll;
};

}

NewNames::NewNames(const std::vector<BatchItem>& items, const KXBatchOptions& options)
    : m_options(options)
    , m_ending('.' + KXTypeIdentifier::preferredExtension(options.saveType))
{
    for (const BatchItem& item : items)
        for (const QUrl& url : item.urls)
            m_taken.insert(QFileInfo(url.toLocalFile()).canonicalFilePath().toLower());
}

// Also by a link to a photograph: writing there would replace the photograph itself.
bool NewNames::isTaken(const QString& path) const
{
    const QFileInfo present(path);
    return m_taken.contains(path.toLower())
        || (present.exists() && m_taken.contains(present.canonicalFilePath().toLower()));
}

QString NewNames::numbered(const QString& path) const
{
    const QString name = path.chopped(m_ending.size());
    for (int number = 2;; ++number) {
        const QString next = name + ' ' + QString::number(number) + m_ending;
        if (isFree(next))
            return next;
    }
}

Choice NewNames::choiceAbout(const QString& path)
{
    if (m_choiceForAll)
        return *m_choiceForAll;
    const QString question = localized("An item named \"%1\" already exists in this location. Do "
                                       "you want to replace it with the one you’re moving?");
    const KXAlertAnswer answer = KXDialogs::shared().alertFromWorker({
        .messageText = question.arg(QFileInfo(path).fileName()),
        .buttons = {localized("Keep both"), localized("Replace"), localized("Stop")},
        .suppressionTitle = localized("Apply to all"),
    });
    const Choice choice = answer.button < 0 ? Stop : Choice(answer.button);
    if (answer.suppressed)
        m_choiceForAll = choice;
    return choice;
}

std::optional<QString> NewNames::pathFor(const BatchItem& item, int index)
{
    const QFileInfo source(item.source().toLocalFile());
    const QFileInfo folder(m_options.chooseFolder ? m_options.outputFolderPath : source.path());
    const QString place = folder.exists() ? folder.canonicalFilePath() : folder.absoluteFilePath();
    const QString name = m_options.properFileNameFromName(source.completeBaseName(), index);
    QString path = place + '/' + name + m_ending;

    const QFileInfo present(path);
    if (isTaken(path) || present.isDir()) {
        path = numbered(path);
    } else if (present.exists() && m_options.askForPermission) {
        const Choice choice = choiceAbout(path);
        if (choice == Stop)
            return {};
        if (choice == KeepBoth)
            path = numbered(path);
    }
    m_taken.insert(path.toLower());
    return path;
}

bool nameNewFiles(std::vector<BatchItem>& items, const KXBatchOptions& options)
{
    NewNames names(items, options);
    for (int index = 0; index < int(items.size()); ++index) {
        const auto path = names.pathFor(items[index], index);
        if (!path)
            return false;
        items[index].newPath = *path;
    }
    return true;
}

QString nameOfFirstFile(const std::vector<BatchItem>& items, KXBatchOptions options)
{
    options.askForPermission = false;
    return QFileInfo(*NewNames(items, options).pathFor(items.front(), 0)).fileName();
}
