#pragma once

#include <QByteArray>
#include <QUrl>

#include <functional>
#include <memory>
#include <optional>

class QWidget;

// Extensions of a photo library edit one of its pictures within its own window, below its own
// buttons.

// The picture and the place where the edited one shall be.
class PHContentEditingInput {
public:
    virtual ~PHContentEditingInput() = default;
    virtual QUrl fullSizeImageURL() const = 0;
    virtual QUrl renderedContentURL() const = 0;
};

// What the library keeps with an edited picture, so that the extension could go on later.
struct PHAdjustmentData {
    QString formatIdentifier, formatVersion;
    QByteArray data;
};

struct PHContentEditingOutput {
    QUrl renderedContentURL;
    PHAdjustmentData adjustmentData;
};

// The extension, as the library knows it. All of it is called on the main thread.
class PHContentEditingController {
public:
    virtual ~PHContentEditingController() = default;
    virtual QWidget* view() = 0;

    // Else the library always hands over the edited picture.
    virtual bool canHandleAdjustmentData(const PHAdjustmentData& data) = 0;
    virtual void startContentEditingWithInput(std::shared_ptr<PHContentEditingInput> input) = 0;

    // Answers once. Without an output the user knows why, and goes on editing.
    using Finished = std::function<void(const std::optional<PHContentEditingOutput>& output)>;
    virtual void finishContentEditingWithCompletionHandler(Finished completion) = 0;
    virtual void cancelContentEditing() = 0;
    virtual bool shouldShowCancelConfirmation() = 0; // by the library
};
