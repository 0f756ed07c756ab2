#pragma once

#include "basics/KXGuard.h"
#include "batch/ItemWork.h"
#include "batch/KXBatchProcessingController.h"

#include <deque>

// The run of a batch: makes all files, several at once as far as the machine has room. All blocks
// are called on the main thread. Ends with its owner.
class KXLyrVeltrixBatchProcessingController : public KXBatchProcessingController {
public:
    ~KXLyrVeltrixBatchProcessingController() override;

    std::vector<BatchItem> items;
    BatchOrder order;

    std::function<void(const BatchItem& item)> imageStartProcessBlock;
    std::function<void(const BatchItem& item, const KXImage::Ref& preview)> previewBlock;
    std::function<void(const BatchItem& item, const Result<>& done)> imageEndProcessBlock;
    // Once. Some had no turn when the run was stopped or cancelled.
    std::function<void(const std::vector<BatchItem>& unprocessed)> completionHandler;
    std::function<void()> cancelProcessBlock;

    void processImages(); // asks about existing files first
    void stopProcessing(); // what is being made is still finished
    void cancelProcessing() override; // ends the run within the call

private:
    struct Running {
        std::shared_ptr<ItemWork> work;
        double bytes;
    };
    void startNext();
    bool hasRoomFor(double bytes) const;
    void start(const BatchItem& item, double bytes);
    void finish(const ItemWork* work, const Result<>& done);
    void complete();

    std::shared_ptr<const BatchOrder> m_order;
    std::deque<BatchItem> m_waiting;
    std::vector<Running> m_running;
    double m_freeBytes = 0; // at the start
    bool m_isStopped = false;
    std::chrono::steady_clock::time_point m_lastPreview{};
    std::shared_ptr<KXGuard> m_run; // null: none
};
