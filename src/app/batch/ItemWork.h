#pragma once

#include "batch/BatchItem.h"
#include "batch/BatchSettings.h"
#include "batch/KXBatchOptions.h"
#include "processor/KXHDRImageProcessor.h"

// What is the same for all items of a run.
struct BatchOrder {
    KXBatchOptions options{};
    BatchSettings settings{};
    bool mapsTone = false; // of single photographs
};

// Makes the file of one item: opens its photographs, gives them the look and writes what comes of
// it. Keeps itself until the answer.
class ItemWork : public std::enable_shared_from_this<ItemWork> {
public:
    ItemWork(BatchItem item, std::shared_ptr<const BatchOrder> order);

    const BatchItem item;
    // With the look, upright and this large, before the file is made. None: nobody looks.
    std::function<void(const KXImage::Ref& preview)> previewIsReady;
    static constexpr int previewSide = 1200; // pixels

    using Answer = std::function<void(const Result<>& done)>;
    void start(Answer answer); // on the main thread, once, later
    void cancel(); // answers soon; the file is whole or wasn't made

private:
    void load();
    void applyLook();
    void renderPreview();
    void render();
    void write(const KXImage::Ref& image);
    QVariantMap properties() const;
    QSize newSize() const;

    const std::shared_ptr<const BatchOrder> m_order;
    const KXHDRSettings m_mergeSettings;
    const std::shared_ptr<KXHDRImageProcessor> m_processor
        = std::make_shared<KXHDRImageProcessor>();
    const std::shared_ptr<RenderCache> m_cache; // shared by the preview and the picture
    std::stop_source m_stop;
    Answer m_answer;
};
