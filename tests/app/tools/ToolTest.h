#pragma once

#include "canvas/KXPreviewViewController.h"
#include "commands/KXUIReaction.h"
#include "dragging.h"
#include "layers/KXMask.h"
#include "loadedPicture.h"
#include "tables/KXMode.h"
#include "tools/KXOptionSegmentViewController.h"

#include <gtest/gtest.h>

// A tool at work on a document: the canvas, and the options above it.
class ToolTest : public testing::Test {
protected:
    explicit ToolTest(QSize size = {680, 480})
    {
        canvas.contentView()->resize(size);
        canvas.contentView()->show();
    }
    ~ToolTest() override { canvas.setMainModel(nullptr); }

    void show(const std::shared_ptr<KXImageProcessor>& picture)
    {
        processor = picture;
        document = std::make_shared<KXDocument>();
        document->setImageProcessor(processor);
        processor->setHistoryManager(document->historyManager());
        document->resetChanges();
        state = document->appState();
        state->setWorkingProcessor(processor);
        state->transitStartWithRelease(KXModeHand);
        strip.setMainModel(document);
        canvas.setMainModel(document);
        strip.view()->resize(1200, 40); // room for all options
    }
    void wait(KXMode mode)
    {
        EXPECT_TRUE(processEventsUntil([&] { return state->isCurrentMode({mode}); }));
    }
    void enter(KXMode tool)
    {
        state->transitStartWithRelease(tool);
        wait(tool);
    }
    void leave(bool apply)
    {
        state->onSubbarApplyOrCancel(apply);
        wait(KXModeHand);
    }
    void undo() const { KXUIReaction(*document).reactionMark(KXUIIdUndo); }

    double maskAt(QPoint place, const KXMask& mask) const // below a point of the canvas
    {
        const QPointF pixel = canvas.imageView->transformPointToImageCoordinateSystem(
            {place.x() + 0.5, canvas.imageView->height() - place.y() - 0.5});
        const MaskPixels& pixels = mask.state()->pixels;
        const QRect one(int(pixel.x()), int(pixels.size().height() - pixel.y()), 1, 1);
        return pixels.rect().contains(one) ? pixels.read(one).at<quint16>(0, 0) / 65535. : -1;
    }
    template <class Strip> Strip& optionsAs() const
    {
        return dynamic_cast<Strip&>(*strip.currentContainer);
    }

    std::shared_ptr<KXImageProcessor> processor;
    std::shared_ptr<KXDocument> document;
    std::shared_ptr<KXAppStateService> state;
    mutable KXPreviewViewController canvas;
    mutable KXOptionSegmentViewController strip;
};
