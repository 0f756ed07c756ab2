#pragma once

#include "basics/KXGuard.h"
#include "history/KXHistoryManager.h"
#include "layers/MaskPreview.h"
#include "rendering/RenderQueue.h"
#include "retouch/StampedPicture.h"

class KXLayer;

// Object: the processor. A point was set or restored; the history restored a step; a stroke begins.
inline constexpr char KXCloneAndStampClonePointUpdated[] = "KXCloneAndStampClonePointUpdated";
inline constexpr char KXCloneAndStampStampPointUpdated[] = "KXCloneAndStampStampPointUpdated";
inline constexpr char KXCloneAndStampHistoryUpdated[] = "KXCloneAndStampHistoryUpdated";
inline constexpr char KXCloneAndStampBeginDraw[] = "KXCloneAndStampBeginDraw";

// What a step of the tool's own history keeps.
struct CloneState {
    StampedPicture picture;
    QPointF clonePoint, stampPoint;
};

// Copies parts of the picture to other places of it. A stroke takes its pixels from the picture as
// it was when the tool was entered, moved by the way from the stamp point to the clone point.
// Points are pixels of the canvas, y up; (0, 0) means that none is chosen.
class KXCloneAndStampProcessor : public KXHistoryDelegate,
                                 public std::enable_shared_from_this<KXCloneAndStampProcessor> {
public:
    using Image = std::shared_ptr<KXImage>;

    // Renders the picture first.
    static void make(const PictureState::Ref& picture,
        std::function<void(const Result<std::shared_ptr<KXCloneAndStampProcessor>>&)> completion);

    // The second one is how the whole canvas looks.
    KXCloneAndStampProcessor(PictureState::Ref picture, const StampedPicture& rendered);

    QSizeF canvasSize() const { return m_picture->canvasSize; }

    QPointF clonePoint() const { return m_clonePoint; }
    void setClonePoint(QPointF point); // clears the stamp point
    QPointF stampPoint() const { return m_stampPoint; }
    void setStampPoint(QPointF point);
    bool eraseMode() const { return m_erases; } // takes stamped pixels away again
    void setEraseMode(bool erase) { m_erases = erase; }

    // Point and radius relative to the canvas, opacity and softness 0 to 100.
    void beginStroke();
    void updateAtRelativePoint(
        QPointF point, double relativeBrushRadius, double opacity, double softness);
    void endStroke();
    // What a dab would give there, until the next preview or stroke.
    void previewAtRelativePoint(
        QPointF point, double relativeBrushRadius, double opacity, double softness);
    void cancelPreview();

    // What the canvas shows: a region of the cropped picture in that many pixels. Dabs bring
    // patches of it; a changed rectangle of zero stands for the whole.
    void setRoi(QRectF rect) { m_shown.region = rect; }
    void setSize(QSizeF size) { m_shown.size = size; }
    void updateResult(); // shows all of it
    void setResultCallback(
        std::function<void(Image image, QSizeF size, QRectF region, QRectF changed)> callback)
    {
        m_showResult = std::move(callback);
    }
    void setOriginalCallback( // the same region without any filter
        std::function<void(Image image, QSizeF size, QRectF region)> callback)
    {
        m_showOriginal = std::move(callback);
    }
    void setPreviewCallback(std::function<void(Image image)> callback) // all, small, after a stroke
    {
        m_showPreview = std::move(callback);
    }

    std::shared_ptr<KXHistoryManager> historyManager() const { return m_historyManager; }
    void setHistoryManager(std::shared_ptr<KXHistoryManager> manager);
    bool enoughChangesForApply() const { return picture().hasStamps(); }

    // A layer that holds only the stamps, as large as the canvas. Its file lies with those of the
    // tool's own history. There has to be a stamp.
    void createResultingLayerWithCompletion(
        std::function<void(const Result<std::shared_ptr<KXLayer>>&)> completion) const;

    PictureState::Ref historySnapshot() const override { return m_state; }
    void restoreHistorySnapshot(PictureState::Ref state) override;

private:
    const StampedPicture& picture() const { return m_state->cloning->picture; }
    void keep(const StampedPicture& picture);
    std::unique_ptr<StampStroke> strokeFrom(QPointF stampPoint) const;
    Image rendered(const StampedPicture& picture, const ShownRegion& shown) const;
    void showWhole() const;
    void showPart(const StampedPicture& picture, QRect changed) const;
    void showPreview() const;

    const PictureState::Ref m_picture;
    const StampedPicture m_original;
    std::shared_ptr<KXHistoryManager> m_historyManager;

    // Points that were set belong to the step of the next stroke.
    PictureState::Ref m_state;
    QPointF m_clonePoint, m_stampPoint;
    bool m_erases = false;
    std::unique_ptr<StampStroke> m_stroke;
    // The stroke has changed something and has its step in the history.
    bool m_strokeIsVisible = false;
    QRect m_previewed;

    ShownRegion m_shown;
    std::function<void(Image, QSizeF, QRectF, QRectF)> m_showResult;
    std::function<void(Image, QSizeF, QRectF)> m_showOriginal;
    std::function<void(Image)> m_showPreview;
    std::stop_source m_originalStop;
    RenderQueue m_renders;
};
