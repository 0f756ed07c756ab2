#pragma once

#include "layers/PictureState.h"
#include "picturefiles/PictureFile.h"

#include <QList>

// What happens to layers that are merged.
enum class LeaveState {
    All, // they become one
    Shown, // likewise, but hidden ones stay
    Stamped, // they stay below a new one
    Rasterized, // a single one with its filters becomes pixels, mixed in as before
};

// One command to merge, for the picture as it was when it was given.
struct Merge {
    Merge(PictureState::Ref picture, const QList<int>& indexes, LeaveState leaveState);

    PictureState::Ref picture;
    LeaveState leaveState;
    std::vector<int> merged; // from the bottom up; empty: there is nothing to merge
    int place = 0; // of the new layer among those that stay

    // The new layer's picture, of the size of the canvas, with which everything looks as before.
    // Takes a while: any thread.
    Result<PictureFile> pixels() const;

private:
    using Layers = std::vector<LayerState::Ref>;

    void takeInAbovePhotograph();
    bool isUseful() const; // there are enough layers, and they do something
    int placeOfResult() const;

    Layers chosen() const; // the merged ones
    Layers upToTop() const; // all up to the topmost of the merged ones
    Layers below() const; // those on which the new layer will lie
    Result<PictureFile> rasterized() const;
    bool coversAll() const; // nothing of what lies below shows through
    PictureFile fileOf(const cv::Mat& pixels) const;
};
