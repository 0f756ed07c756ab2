#pragma once

#include "history/KXHistoryManager.h"
#include "layers/KXLayer.h"
#include "layers/LayerOwner.h"

#include <QStringList>

// Writes down what a layer reports to its picture.
class TestOwner : public LayerOwner {
public:
    QStringList reports;
    StateChange lastChange;

    void willChange(const QString& stepName, const QString& joinKey) override
    {
        reports << (joinKey.isEmpty() ? "step " : "joined step ") + stepName;
        joinKeys << joinKey;
    }
    void forgetSnapshot() override { }
    void didChange(const StateChange& change) override
    {
        reports << "state " + change.kind;
        lastChange = change;
    }

    std::shared_ptr<KXHistoryManager> historyManager() const override { return history; }
    std::shared_ptr<TextureCache> copiedFiles() const override
    {
        return history ? history->copiedFiles() : nullptr;
    }
    QSizeF canvasSize() const override { return {600, 400}; }
    std::optional<HWNCropDescription> cropDescription() const override { return crop; }
    int orientation() const override { return turn; }

    QStringList joinKeys;
    int turn = 1;
    std::shared_ptr<KXHistoryManager> history;
    std::optional<HWNCropDescription> crop;
};
