#pragma once

#include "dialogs/KXDialogs.h"

#include <QUrl>

#include <optional>

// Whether files can be merged as exposures of one scene: all of them can be read and have one kind,
// size, orientation and depth.
class KXLyrValidateURLs {
public:
    // The first thing that is wrong, as it is told to the user. (any thread)
    static std::optional<KXAlert> problemWithURLs(const QList<QUrl>& urls);
    static std::optional<KXAlert> problemWithURLsToEdit(const QList<QUrl>& urls); // also their size

    static KXAlert alertFileCouldNotBeOpened(const QUrl& url);

    // Looks at the files on a worker, tells what is wrong and answers when the user has read it.
    static void validateURLs(
        const QList<QUrl>& urls, QWidget* window, std::function<void(bool isValid)> completion);
};
