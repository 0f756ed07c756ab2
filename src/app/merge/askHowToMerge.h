#pragma once

#include <QUrl>

#include <functional>
#include <memory>
#include <optional>

class KXDocument;
struct KXHDRSettings;

struct MergeChoice {
    QList<QUrl> urls; // darkest first, as far as that is known
    std::shared_ptr<KXHDRSettings> settings;
};

// Asks in a dialog over the whole window of this document, which has the mode KXModeHDRMerge
// meanwhile. Answers once, with nothing when the user cancels; the dialog goes when the answer
// leads to another mode.
using MergeAnswer = std::function<void(const std::optional<MergeChoice>& choice)>;
void askHowToMerge(
    const std::shared_ptr<KXDocument>& document, const QList<QUrl>& urls, MergeAnswer answer);
