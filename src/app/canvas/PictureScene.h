#pragma once

#include "canvas/KXCroppedImageLayer.h"
#include "canvas/KXImageViewDelegate.h"
#include "canvas/KXOriginalImageLayer.h"
#include "canvas/KXPreviewLayerProtocol.h"
#include "crop/HWNCropDescription.h"
#include "operations/KXOperationQueue.h"

class KXImage;

// What an image view shows, and where. Sharp renderings of the part that is seen lie over a small
// one of everything, so that nothing is ever missing while sharp ones are on their way.
//
// Pictures come in stored orientation. Scales are pixels of the screen to a pixel of the picture: 1
// is 100 %. Points of the view have their origin at the bottom left.
class PictureScene {
public:
    using Image = std::shared_ptr<KXImage>;
    using PreviewLayer = std::unique_ptr<KXPreviewLayerProtocol>;

    PictureScene(PreviewLayer previewLayer, PreviewLayer maskPreviewLayer);
    virtual ~PictureScene();

    KXImageViewDelegate* delegate = nullptr;

    void setSize(QSizeF size); // of the view; what was in its middle stays there
    QRectF viewBounds() const { return m_viewLayer.bounds(); }
    void setCoveredAbove(double points); // by a strip, of which a fitted picture keeps clear
    double coveredAbove() const { return m_coveredAbove; }
    void setScreenScale(double pixelsToPoint);
    double screenScale() const { return m_croppedImageLayer.contentsScale; }
    void setScreenColors(const ScreenColors::Ref& screen); // pictures are shown in these
    void setSyncView(PictureScene* scene); // goes along with this one, and never leads

    // ---- pictures

    // Another picture or crop. The image is shown until renderings come.
    void configureForOriginalImageWithSize(QSizeF size);
    void configureForImage(const Image& image, QSizeF size, const HWNCropDescription& crop);
    void clear();

    void setOrientation(int orientation); // EXIF, 1 to 8
    int orientation() const { return m_orientation; }
    void setCropDescription(const HWNCropDescription& crop);
    HWNCropDescription cropDescription() const { return m_crop; }
    // While it is cropped, all of it. The crop rectangle stands upright in the middle of the view.
    void setShowsWholePhotograph(bool showsWhole);
    QRectF frameForCrop() const;
    double longestSideOfWholePhotograph() const; // pixels of the screen

    // Of the part that is seen now. A changed rectangle patches the last one, in its pixels.
    void setPreviewImage(const Image& image, QRectF changedRect = {});
    bool hasPreview() const { return m_hasPreview; } // none yet of a new picture or crop
    void setMaskPreview(const Image& image, QRectF changedRect = {});
    void setQuickCompareImage(const Image& image); // before all changes

    // Small ones of everything.
    void setProcessedCroppedLowRes(const Image& image);
    void setProcessedNotCroppedLowResImage(const Image& image); // the whole photograph
    void setCompareCroppedLowRes(const Image& image);
    void updateLowResMaskPreview(const Image& image, QRectF changedRect = {});

    bool isCompareVisible() const { return m_isCompareVisible; }
    void setCompareVisible(bool isVisible);
    bool isShowMask() const { return m_showMask; }
    void setShowMask(bool showMask);

    // ---- the part that is seen

    QRectF croppedImageRegion() const { return m_croppedImageLayer.visibleRegion(); }
    QSizeF croppedImageSize() const { return m_croppedImageLayer.visibleSize(); }
    double croppedImageLayerSizeScale() const { return m_croppedImageLayer.visibleSizeScale(); }
    double croppedImageScale() const { return m_croppedImageLayer.currentScale(); } // in points
    QRectF frameForImageVisiblePart() const; // in the view

    // ---- zoom

    static constexpr double maxScale = 30;
    double minScale() const;
    // A place of the photograph, in its pixels, that may reach beyond the picture: fitToScreen()
    // leaves room for it, too, and there are smaller scales. Null ends it.
    void setPlaceAround(std::function<QRectF()> place);
    double imageScale() const { return croppedImageScale() * screenScale(); }
    // The same, or that of the whole photograph while all of it is shown; 1 without a picture.
    double shownScale() const;
    bool isFit() const { return m_isFit; }
    QList<double> availableScales() const; // the steps
    bool isZoomInAvailable() const { return hasPicture() && imageScale() < maxScale; }
    bool isZoomOutAvailable() const { return hasPicture() && imageScale() > minScale(); }

    // About the middle of the view.
    void zoomIn();
    void zoomOut();
    void zoomToPercentage(double percent);
    void fitToScreen(bool animated = true);
    // About a point of the view.
    void smartZoom(QPointF point); // to 100 % and back
    void scaleBy(double factor, QPointF point);

    bool isImageMoveable() const { return hasPicture() && m_croppedImageLayer.isImageMoveable(); }
    bool moveBy(QPointF delta); // in the view; false: it was at the end already

    // ---- from points of the view to pixels of the cropped picture or of the photograph, and back

    QPointF transformPointToCroppedImageCoordinateSystem(QPointF point) const;
    QPointF transformPointFromCroppedImageCoordinateSystem(QPointF point) const;
    QPointF transformPointToImageCoordinateSystem(QPointF point) const;
    QPointF transformPointFromImageCoordinateSystem(QPointF point) const;
    QPointF relativePoint(QPointF point) const; // in fractions of the photograph
    QTransform transformFromPhotograph() const; // from its pixels to points of the view
    // What places on the canvas can be counted in: y grows upwards there, too.
    struct Frame {
        QSizeF size; // pixels
        QTransform toView;
    };
    Frame storedPhotograph() const { return {photographSize(), transformFromPhotograph()}; }
    Frame seenPhotograph() const; // upright, and also what the crop leaves out
    Frame seenPicture() const; // upright and cropped
    // So many pixels around the one at this point; null outside of the picture.
    QRectF roiForPreviewCenteredAtLocation(QPointF point, QSizeF size) const;

    void paint(QPainter& painter) const; // in coordinates of Qt
    std::function<void(QRectF rect)> needsDisplayBlock; // a place of the view is to be painted

    bool hasPicture() const { return !m_croppedImageLayer.bounds().isEmpty(); }
    QSizeF croppedSize() const { return m_croppedImageLayer.bounds().size(); }
    QSizeF photographSize() const { return m_originalImageLayer.bounds().size(); }

private:
    std::array<KXPreviewLayerProtocol*, 4> renderings() const; // from the lowest to the top
    double fitScale() const;
    void changeRoom(const std::function<void()>& change, bool animated = false);
    void forgetPictures();
    void placeWholePhotograph();
    void showWholePhotograph();
    void showRendering(
        KXPreviewLayerProtocol& layer, bool& isThere, const Image& image, QRectF changedRect);
    void showWhenDecoded(const Image& member, std::function<void()> show);
    const Image& background() const;
    void showBackground();
    void showBackgroundWhenDecoded(const Image& member);
    void validateLayers();

    void scaleTo(double scale, bool animated, std::optional<QPointF> about = {});
    void fitToContainer(bool animated);
    void moveTo(double scale, QPointF position, bool animated);
    void regionDidChange();

    SceneLayer m_viewLayer, m_rotatingLayer;
    KXOriginalImageLayer m_originalImageLayer;
    KXCroppedImageLayer m_croppedImageLayer;
    PreviewLayer m_previewLayer, m_quickCompareLayer, m_lowResMaskPreviewLayer, m_maskPreviewLayer;

    Image m_croppedLowRes, m_notCroppedLowRes, m_compareLowRes, m_quickCompareImage;
    bool m_hasPreview = false, m_hasMaskPreview = false, m_hasLowResMaskPreview = false;
    bool m_isCompareVisible = false, m_showMask = false;

    ScreenColors::Ref m_screenColors;
    HWNCropDescription m_crop;
    int m_orientation = 1;
    bool m_isFit = true;
    std::function<QRectF()> m_placeAround;
    QRectF m_fittedPlace; // as it was then
    double m_coveredAbove = 0;
    QPointF m_restOfWay; // of a movement, less than a pixel of the screen

    struct Region { // what the delegate was told last
        QRectF region;
        QSizeF size;
        double scale = 0;
        bool operator==(const Region&) const = default;
    } m_toldRegion;

    PictureScene* m_syncView = nullptr;
    KXGuard m_guard;
    KXOperationQueue m_decoding{"pictures", 2}; // last, since its operations use the rest
};
