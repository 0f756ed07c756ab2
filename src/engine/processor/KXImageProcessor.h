#pragma once

#include "basics/KXGuard.h"
#include "history/KXHistoryManager.h"
#include "layers/KXIPEffectsProvider.h"
#include "layers/KXLayer.h"
#include "layers/LayerOwner.h"
#include "picturefiles/KXExifInfo.h"
#include "processor/Originals.h"
#include "processor/names.h"
#include "rendering/RenderQueue.h"

#include <QUrl>

// What a load brings.
struct LoadedPicture {
    Source::Ref source;
    QList<double> exposures; // of merged files, in stops
};

enum class LeaveState; // see merging.h

enum class LoadState {
    Nothing,
    Reading,
    Developing,
    Usable, // and still developing
    Final,
};

enum class Turn { Left, Right, FlipHorizontal, FlipVertical };

// One picture with its layers. It belongs to the main thread, and so does everything that it tells;
// only what says so may be called from any thread. Pixels stay in stored orientation: who shows or
// writes them turns them.
class KXImageProcessor : public LayerOwner,
                         public KXHistoryDelegate,
                         public std::enable_shared_from_this<KXImageProcessor> {
public:
    using Image = std::shared_ptr<KXImage>;
    using Layer = std::shared_ptr<KXLayer>;
    using Processor = std::shared_ptr<KXImageProcessor>;

    KXImageProcessor();
    ~KXImageProcessor() override;

    // ---- loading

    // Answers with the unprocessed picture and the processed one, both small; with null when a file
    // can't be read or the load was cancelled. The fast way may show a quick development first.
    void loadImageFromURLs(const QList<QUrl>& urls, bool useFastRaw,
        std::function<void(Image original, Image thumbnail)> completion);
    void cancelImageReader();
    // Before a load: nobody will look at the picture before it is rendered. The load then answers
    // without pictures and prepares nothing for the screen.
    void setExportMode(bool isForExport) { m_isForExport = isForExport; }
    bool isLoaded() const { return m_loadedImageState >= LoadState::Usable; }
    LoadState loadedImageState() const { return m_loadedImageState; }
    bool isInvalid() const { return m_isInvalid; } // the load was cancelled
    // Why there is no picture, or only a small version of it.
    QString loadFailure() const { return m_loadFailure; }

    // ---- the picture

    std::shared_ptr<KXExifInfo> exifInfo() const { return m_exifInfo; }
    QSizeF canvasSize() const override { return m_canvasSize; }
    QSizeF imageSize() const; // of the cropped picture
    QSizeF uprightImageSize() const; // the same as it is seen
    Image originalLowResImage();
    Image originalCroppedLowResImage();
    int orientation() const override { return m_orientation; } // EXIF, 1 to 8
    void setOrientationSilent(int orientation);
    void rotateFlip(Turn turn); // as it is seen on the screen
    std::optional<HWNCropDescription> cropDescription() const override { return m_crop; }
    // What filters do to a place of the photograph stays there.
    void setCropDescription(const std::optional<HWNCropDescription>& crop);

    std::shared_ptr<KXHistoryManager> historyManager() const override { return m_historyManager; }
    std::shared_ptr<TextureCache> copiedFiles() const override;
    void setHistoryManager(std::shared_ptr<KXHistoryManager> manager);
    void setNotify(bool notify) { m_notifies = notify; }
    void setNeedsDisplay();
    bool showMask() const { return m_showMask; } // by the canvas: no render holds it
    void setShowMask(bool show);

    // ---- layers; the first is the bottom

    const std::vector<Layer>& layers() const { return m_layers; }
    Layer initialLayer() const; // the picture itself
    Layer activeLayer() const { return m_activeLayer; }
    void setActiveLayer(const Layer& layer);
    Layer editedLayer() const { return m_editedLayer; }
    void setEditedLayer(const Layer& layer);
    bool canAddNewLayers() const; // any thread
    bool canAddNewFilters() const;
    bool canEditLayer(const Layer& layer) const;
    bool canRemoveLayer(const Layer& layer) const;
    bool canDuplicateLayer(const Layer& layer) const;

    Layer createLayer();
    Layer createLayerAtIndex(int index);
    Layer createImageLayerAtIndex(int index);
    Layer createOriginalImageLayerAtIndex(int index, const QString& withImageName);
    // A layer with the picture of a file, for addLayer(). Null, with the code of setTextureFromURL,
    // when it can't be read.
    void readImageLayer(const QString& withLayerName, const QUrl& imageURL,
        bool applyOriginalOrientation, std::function<void(Layer layer, int errorCode)> completion);
    Layer createSharpenLayerWithLevel(int level, int atIndex); // 1 low, 2 medium, 3 high
    void addLayer(const Layer& layer, int toIndex);
    void moveLayer(Layer layer, int toIndex); // by value, since callers pass one of layers()
    void duplicateLayer(const Layer& layer);
    void removeLayer(Layer layer);
    Layer getLastTextureLayer() const; // the topmost picture that is shown
    // It looks as before. The new layer becomes active, and the step has the name of the command.
    // Answers once, after the call. A failure leaves everything as it was, and so does a merge of
    // layers that do nothing, or of less than two into one. With the photograph go all shown layers
    // that lie among them.
    void mergeLayersWithIndexes(const QList<int>& indexes, LeaveState leaveState,
        std::function<void(const Result<>& merged)> completion);
    void finishDrawing(); // in the mask of the edited layer
    void finishDrawingInFilter(); // only if that is a filter, which then comes back without handles
    const KXIPEffectsProvider* effectsProvider() const;

    // ---- renders and copies, of the picture as it is at the time of the call

    PictureState::Ref snapshot() const; // the same object while nothing changes
    // Answers once, on the main thread, after the call. Nobody is told when the processor ends
    // before: hold it as long as the answer matters.
    virtual void render(RenderRequest request, RenderQueue::Receiver receiver);
    bool isProcessing() const { return m_runningRenders > 0; } // in the lane of what is shown
    void clearMemory(); // of all renders; any thread

    // With layers of its own, to be changed and rendered. It has no history and tells nothing.
    Processor makeCopy() const { return makeCopy(*snapshot()); }
    // Holds the finished picture as its only layer, tells news and has the same crop: a layer of it
    // lies here as it does there.
    void obtainProcessorWithRasterizedImage(
        std::function<void(const Result<Processor>&)> completion);

    // ---- for layers and the history

    void willChange(const QString& stepName, const QString& joinKey = {}) override;
    void forgetSnapshot() override { m_state = nullptr; }
    void didChange(const StateChange& change = {}) override;
    bool postsNotices() const override { return !m_isCopy; }
    void renderPatch(
        QRectF region, QSizeF size, bool lowRes, std::function<void(Image)> answer) override;
    PictureState::Ref historySnapshot() const override { return isLoaded() ? snapshot() : nullptr; }
    void restoreHistorySnapshot(PictureState::Ref snapshot) override;

protected:
    using Loader = std::function<Result<LoadedPicture>(
        const QStringList& paths, bool isFast, std::stop_token)>;

    // Asked on the main thread when a load starts; what it answers runs on a worker.
    virtual Loader makeLoader();
    // Of the picture that is shown while the rest is read; 0: the full one comes as soon.
    static int firstSide(const QString& path, bool isFast);
    void setLoadedImageState(LoadState state);
    bool isForExport() const { return m_isForExport; }
    const QList<double>& exposures() const { return m_exposures; }

private:
    void post(const char* name);
    void postStateChange(const char* kind);
    struct Opened;
    void finishLoad(const Opened& opened, const QString& path, quint64 load,
        std::function<void(Image original, Image thumbnail)> completion);
    void awaitFullPicture(const Source::Ref& source, quint64 load);
    QString pathToRead(const QString& path) const;

    Processor makeCopy(const PictureState& picture) const;
    Processor makeWorkingCopy(const KXImage& image) const;
    bool restoreLayers(const PictureState& picture);
    static Layer makeLayer(const QString& name, const Source::Ref& source = {});
    Layer insertLayer(Layer layer, int index);
    void layersDidChange(bool listChanged);
    void changeView(const std::function<void()>& change);
    void replaceByMerged(const struct Merge& merge, const Layer& layer);

    std::vector<Layer> m_layers;
    Layer m_activeLayer, m_editedLayer;
    std::atomic<size_t> m_layerCount = 0; // for other threads
    QSize m_canvasSize;
    int m_orientation = 1;
    std::optional<HWNCropDescription> m_crop;
    QVariantMap m_unknown; // see PictureState.h
    mutable PictureState::Ref m_state; // the snapshot; null when something changed

    LayerState::Ref m_photograph; // as it was opened
    std::shared_ptr<KXExifInfo> m_exifInfo;
    std::shared_ptr<KXHistoryManager> m_historyManager;
    QString m_path; // of the picture
    QList<double> m_exposures;
    std::atomic<LoadState> m_loadedImageState = LoadState::Nothing;
    QString m_loadFailure;
    quint64 m_load = 0; // counts, so that a late result of an earlier load is recognized
    std::stop_source m_loadStop;
    bool m_isInvalid = false;

    bool m_isCopy = false;
    bool m_isForExport = false;
    bool m_notifies = true;
    bool m_showMask = false;
    int m_runningRenders = 0;

    Originals m_originals;
    KXGuard m_guard;
    KXOperationQueue m_loads{"loads", 2};
    RenderQueue m_renders;
};
