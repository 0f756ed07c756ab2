#pragma once

#include "canvas/BackgroundRender.h"
#include "canvas/CanvasTool.h"
#include "canvas/PictureScene.h"
#include "canvas/RoughPace.h"
#include "notifications/KXObservers.h"

class KXAppStateService;
class KXDocument;

// What is asked of the engine for the part that is seen.
struct KXUpdatePreviewRequestParameters {
    QRectF roi; // in pixels of the cropped picture
    QSizeF size; // of the result

    bool fits(const KXUpdatePreviewRequestParameters& other) const; // but for rounding
};

// Makes every change of the picture seen: at once a rough rendering of the part that is on the
// screen, after a moment the full one, and in quiet times the small ones that lie beneath it.
//
// Each kind is rendered once at a time. Of the changes that come meanwhile only the last counts, so
// that a slow picture is behind by one rendering and never by a queue.
class PreviewRoad {
public:
    using Image = KXImageProcessor::Image;
    using Processor = KXImageProcessor::Processor;

    PreviewRoad(PictureScene& view, PictureScene& compareView);

    void setMainModel(const std::shared_ptr<KXDocument>& document);
    void setWorkingProcessor(const Processor& processor); // whose picture is shown
    Processor workingProcessor() const { return m_workingProcessor; }
    // Its picture or size is new; or it stands in for the former one with the same picture, when
    // the document's shouldFitReconfiguredImageToScreen is off.
    void configureWithProcessor(const Processor& processor);
    void reset();

    CanvasTool* tool = nullptr; // in use on the canvas
    std::function<void(bool isProcessing)> processingDidChange;

    // Beside the picture stands the one before all changes, in the compare view.
    void setSplitCompare(bool isOn);

    void updateImagesWithInfo(const StateChange& change);
    void updatePreview(); // in full
    void updateEverything(); // the same and the small ones
    bool showsSharpPreview() const { return m_isSharp; } // of the part that is seen
    void updateLowResPreview(bool quickPreviewMode = false, std::function<void()> completion = {});
    void didUpdateRegion(); // the view shows another part
    void overlayPixelsTypeDidChange();
    void clippedPixelsModeDidChange();

    // Small ones of the cropped picture and of the whole photograph. A handler gets the next one.
    void updateCroppedBackground();
    void updateNotCroppedBackground();
    void setWaitCroppedBackgroundHandler(BackgroundRender::Handler handler)
    {
        m_croppedBackground.setWaitHandler(std::move(handler));
    }
    // Acts when the one of the whole photograph is there with every change, which may be at once.
    void whenWholePhotographIsReady(std::function<void()> action);
    void croppedLowResShouldBeUpdatedASAP();

    KXUpdatePreviewRequestParameters obtainPreviewRequestParametersForScale(double quality) const;

private:
    struct Rendering { // of the part that is seen
        double quality = 1; // rough ones have fewer pixels than the screen
        bool isQuick = false; // and are enlarged from half of these
        std::function<void()> completion{};
    };
    struct Lane { // renderings that follow each other
        const RenderLane lane;
        Processor busy{}; // held until it has answered: one that ends would never do so
        std::optional<Rendering> next{};
        std::stop_source stop{};

        void cancel(); // what runs
    };
    void render(Lane& lane, Rendering rendering);
    void startRender(Lane& lane, const Rendering& rendering);
    void startNext(Lane& lane);
    void showPreview(double quality, const KXUpdatePreviewRequestParameters& rendered,
        const RenderAnswer& answer);
    void showCroppedBackground(const Image& image, const Image& original);
    void showNotCroppedBackground(const Image& image);
    void updateBackgrounds();

    void observe(const Processor& processor);
    void stateChanged(const StateChange& change);
    void updateRoughly(bool quickPreviewMode);
    RenderRequest markedRequest() const;
    RenderRequest smallRequest() const;
    double lowresPreviewWithQualityScale() const;

    HWNCropDescription presentCrop() const;
    void configureViews(const Processor& processor);
    void showCrop(const Image& image, const Image& original);
    void forgetRenderings();
    void cropDescriptionWillChange();
    void cropDescriptionDidChange();
    void applyCrop(const Image& image, const Image& original);
    bool isOwnProcessor() const; // of the document, not a tool's
    CanvasTool::Renders renders() const { return tool ? tool->renders() : CanvasTool::Everything; }

    PictureScene &m_view, &m_compareView;
    KXWeak<KXDocument> m_document;
    std::shared_ptr<KXAppStateService> m_state; // the document may end before the last answer
    Processor m_workingProcessor;
    quint64 m_binding = 0; // counts, so that answers of an earlier processor are recognized

    Lane m_lowResLane{RenderLane::Rough}, m_fullLane{RenderLane::Shown};
    RoughPace m_pace; // since the last full one was asked for
    bool m_acceptsLowRes = false; // nothing better has been asked for since
    bool m_isSharp = false;
    quint64 m_latestChange = 0;
    KXDelayedCall m_updatePreviewSoon;
    Image m_comparePreviewImage; // before all changes
    KXUpdatePreviewRequestParameters m_compareParameters;
    bool m_isSplitCompare = false;

    BackgroundRender m_croppedBackground{0.5}, m_notCroppedBackground{1};
    Image m_savedCroppedBackground, m_notCroppedLowResImage; // of the document's own processor
    std::shared_ptr<void> m_cropSheet;
    std::shared_ptr<void> m_cropHold; // a change of mode waits until the view has the new crop

    KXObservers m_processorNews;
    KXGuard m_guard;
};
