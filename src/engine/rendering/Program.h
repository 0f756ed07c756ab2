#pragma once

#include "layers/PictureState.h"
#include "light/blending.h"
#include "picturefiles/Source.h"

// A picture as a list of steps from its file to the screen. They work on a stack of tiles.
struct Step {
    enum Kind {
        Photograph, // puts the layer's picture on the stack
        Nothing, // puts black there
        Copy, // puts a copy of the top there
        Scene, // works on the scene's light: the effect's part before the rendering
        Rendering, // makes the scene's light fit for a display
        Display, // works on display values
        Mix, // takes the top away and lays it over what is below
        Cut, // leaves black on the top where its picture lets the canvas free
    };

    Kind kind = Copy;
    quint64 key = 0; // stands for everything from the first step to this one
    quint64 topKey = 0; // likewise, for what the top of the stack depends on
    quint64 ownKey = 0; // for this step alone

    size_t pictureEnd = 0; // Photograph above other layers: the step after its own filters
    Source::Ref source{}; // Photograph, Cut; for a Mix the picture that covers only a part, or null
    QTransform toPicture{}; // from canvas pixels, top left origin
    std::shared_ptr<const Warp> warp{}; // null where the development leaves all pixels in place

    std::shared_ptr<const EffectState> effect{}; // Scene, Display
    QString cameraProfile{}; // Rendering: the file whose tone curve is used
    const PictureInfo* picture = nullptr; // of the layer
    int orientation = 1; // EXIF: how that is turned to be looked at

    bool atOutputSize = false; // radii count pixels of the result
    float amount = 1; // Mix
    BlendMode blendMode = BlendMode::Normal;
    std::shared_ptr<const MaskState> mask{};

    TileColors colors() const; // what the step needs the top of the stack to hold
    bool readsMap() const; // needs a look at the whole picture first
    Place placeIn(const Place& grid) const; // as the step's effect sees it
    int reach(const Place& grid) const;
};

// From canvas pixels to those of the layer's picture, both with a top left origin.
QTransform canvasToPicture(const LayerState& layer, QSize canvas);

// Whether the layer was moved on the canvas, or its picture within its frame, so that some of the
// canvas may be free.
bool isMoved(const LayerState& layer, const PictureState& picture);

// CV_32FC1: how much of each of these pixels of the canvas the picture of a layer covers.
cv::Mat coverageOfPicture(const LayerState& layer, QRect part, const PictureState& picture);

// The mean light of the scene in a part of the canvas (top left origin), as the development of this
// layer gets it. None without such a picture, or beside it. Waits until it is read.
std::optional<Color> lightOfScene(const PictureState& picture, quint64 layer, QRect part);

struct Program {
    enum Content {
        Everything,
        Photograph, // the picture as it was before the first filter
        Uncut, // everything, and a moved picture at the bottom goes on beyond its edges
    };

    static constexpr int sharpMapSide = 1024;

    explicit Program(
        PictureState::Ref picture, Content content = Everything, int mapSide = sharpMapSide);

    // Equal for pictures that look the same, but for their region and size. 0: there is nothing.
    quint64 key() const;

    const PictureState::Ref picture;
    const int mapSide; // the longer one of the small picture by which effects know the whole
    std::vector<Step> steps;

private:
    void add(Step step, quint64 key);
    void addLayer(const LayerState& layer, bool isFirst, Content content);
    void addPicture(const LayerState& layer, Content content);
    void addDevelopment(const LayerState& layer, Content content);
    void addFilters(const LayerState& layer);
    void addFilter(const LayerState& filter);
    void addEffect(Step::Kind kind, const std::shared_ptr<const EffectState>& effect);
    void addMix(const LayerState& layer, float amount, size_t start); // of the steps to lay over

    const PictureInfo* m_info = nullptr; // of the layer being added
    int m_orientation = 1; // likewise
    quint64 m_pictureKey = 0;
    bool m_atOutputSize = false;
};
