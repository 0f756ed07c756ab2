#pragma once

#include "files/KXFileWrapper.h"
#include "processor/KXImageProcessor.h"
#include "propertylists/KXPropertyList.h"
#include "wait.h"

#include <gtest/gtest.h>

// A picture with its history, as a document holds it.
struct KeptPicture {
    std::shared_ptr<KXHistoryManager> history = std::make_shared<KXHistoryManager>();
    std::shared_ptr<KXImageProcessor> processor = std::make_shared<KXImageProcessor>();
    KXLayer::Ref photograph; // the first layer as it was loaded

    explicit KeptPicture(const QString& path)
    {
        processor->setHistoryManager(history);
        load(path);
    }

    // What a document would keep, opened again. Its files may change before.
    KeptPicture(
        const QString& path, const KeptPicture& kept, bool fullHistory = true,
        const std::function<void(const QString& folder)>& change = [](const QString&) {})
    {
        const Result<QVariantMap> steps = kept.history->storingOfHistory(fullHistory)();
        const auto files = KXFileWrapper::read(kept.history->storedHistoryPath());
        EXPECT_TRUE(steps && files);
        const QByteArray stored = KXPropertyList::toData(*steps);
        EXPECT_TRUE(history->applyHistoryDict(KXPropertyList::fromData(stored)->toMap(), false));
        EXPECT_TRUE(files->mergeToDirrectory(history->historyPath()));
        change(history->historyPath());
        processor->setHistoryManager(history);
        load(path);
        history->restoreHistory();
    }

    cv::Mat render(RenderRequest request = {}) const
    {
        std::optional<RenderAnswer> answer;
        processor->render(std::move(request), [&](const RenderAnswer& given) { answer = given; });
        EXPECT_TRUE(processEventsUntil([&] { return answer.has_value(); }));
        return answer && answer->image ? answer->image->pixels() : cv::Mat();
    }

private:
    void load(const QString& path)
    {
        bool isDone = false;
        processor->loadImageFromURLs({QUrl::fromLocalFile(path)}, false,
            [&](const auto& original, const auto&) { isDone = original != nullptr; });
        EXPECT_TRUE(processEventsUntil([&] { return isDone; }));
        photograph = processor->initialLayer();
    }
};
