#pragma once

#include "crop/HWNCropDescription.h"
#include "layers/StateChange.h"

#include <QSizeF>

#include <functional>
#include <memory>
#include <optional>

class KXHistoryManager;
class KXImage;
class KXLayer;
class TextureCache;

// What the layers of a picture tell and ask the processor that holds them. A layer that nobody
// holds reports to nobody.
class LayerOwner {
public:
    LayerOwner() = default;
    virtual ~LayerOwner() = default;
    LayerOwner(const LayerOwner&) = delete;
    LayerOwner& operator=(const LayerOwner&) = delete;

    // Layers may outlive their owner: an editor holds on to them.
    std::weak_ptr<LayerOwner> whileItLives() { return m_self; }

    // Before every change that the history keeps. Without a step registered in this turn of the
    // event loop the change gets one of this name; successive ones of one joinKey stay together.
    virtual void willChange(const QString& stepName, const QString& joinKey = {}) = 0;

    // Right before something changes, whether it can be seen or not: the last snapshot is out of
    // date.
    virtual void forgetSnapshot() = 0;

    // After the change and the notices of the changed objects: posts the state change, and lets the
    // next render see it.
    virtual void didChange(const StateChange& change = {}) = 0;

    // False for copies, whose layers are silent too.
    virtual bool postsNotices() const { return true; }

    virtual std::shared_ptr<KXHistoryManager> historyManager() const = 0; // or null
    virtual std::shared_ptr<TextureCache> copiedFiles() const = 0; // null without a history
    virtual QSizeF canvasSize() const = 0;
    virtual std::optional<HWNCropDescription> cropDescription() const = 0;
    virtual int orientation() const = 0;

    // A region of the cropped picture, y up, while a stroke goes on: soon, and from reduced sources
    // where low resolution will do. Answers once, on the main thread, with null when there is none.
    virtual void renderPatch(QRectF /*region*/, QSizeF /*size*/, bool /*lowRes*/,
        std::function<void(std::shared_ptr<KXImage>)> answer)
    {
        answer(nullptr);
    }

private:
    const std::shared_ptr<LayerOwner> m_self{this, [](LayerOwner*) {}};
};
