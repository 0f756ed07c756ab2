#pragma once

#include "basics/Result.h"
#include "dialogs/KXDialogs.h"
#include "document/KXAppStateService.h"
#include "history/KXHistoryManager.h"
#include "notifications/KXObservers.h"
#include "processor/KXImageProcessor.h"

struct DocumentPackage;
class KXExportService;
class KXFileWrapper;
class KXImageProcessorViewModel;

// What a document tells, as the object of each.
namespace KXDocumentNotification {
inline constexpr char didChangeImageProcessor[] = "KXDocumentNotificationDidChangeImageProcessor";
inline constexpr char didChangeImageProcessorWrapper[]
    = "KXDocumentNotificationDidChangeImageProcessorWrapper";
inline constexpr char loadStarted[] = "KXDocumentNotificationLoadStarted";
inline constexpr char loadCancelled[] = "KXDocumentNotificationLoadCancelled"; // a newer one runs
inline constexpr char loadCompleted[] = "kKXDocumentDidLoad";
inline constexpr char displayNameDidChange[] = "KXDocumentNotificationDisplayNameDidChange";
inline constexpr Notice<QString> hasNews{
    "KXDocumentNotificationHasNews"}; // a text to be read in passing
}
inline constexpr char kKXProcessedThumbnailDidChange[] = "kKXProcessedThumbnailDidChange";
inline constexpr char KXMainModelDidChangeHistoryManagerNotification[]
    = "KXMainModelDidChangeHistoryManagerNotification";
inline constexpr char kKXMainModelOriginalImageNameDidChange[]
    = "kKXMainModelOriginalImageNameDidChange";

inline constexpr char kDocumentType[] = "com.lyrafen.lyh";
inline constexpr char kImageType[] = "ImageType";

// How a load ends: Cancelled by a newer one or by the end of the document.
enum class LoadEnd { Loaded, Cancelled, Failed };

// One photograph and everything that edits it: the picture with its layers, its history and the
// mode of its window. Panels are handed the document and reach the rest through it; it knows none
// of them and needs no window.
class KXDocument : public KXAppStateDelegateProtocol,
                   public std::enable_shared_from_this<KXDocument> {
public:
    using Processor = std::shared_ptr<KXImageProcessor>;
    using History = std::shared_ptr<KXHistoryManager>;

    KXDocument();
    ~KXDocument() override;

    const std::shared_ptr<KXAppStateService>& appState(); // made on first use
    void reactionMark(int mark) override; // carries out a command

    // ---- the picture

    void setURL(const QUrl& url); // what it edits; load() reads it
    QString originalImagePath() const { return m_originalImagePath; }
    QUrl originalImageURL() const;
    // Empty where it isn't the user's: of the sample picture, and of a temporary file of a host.
    QUrl folderOfPhotograph() const;
    QString originalImageName() const { return m_originalImageName; }
    void setOriginalImageName(const QString& name);

    // Reads a kept document, for whose picture another one may stand in. Without success nothing
    // has changed.
    void readFromPackage(const DocumentPackage& package, const QString& replacementPath,
        std::function<void(Result<> result)> completion);

    // The photographs of which it is made.
    virtual QStringList sourcePaths() const;

    // Of the photograph, as in KXImageUtils, but upright.
    const QVariantMap& imageProperties();

    // Reads the picture on the way to the hand mode, which waits for it. Answers once, on the main
    // thread; what is wrong after a failure is for the user to know.
    using Loaded = std::function<void(LoadEnd end, const KXAlert& problem)>;
    void load(Loaded answer = {});
    bool documentLoaded() const { return m_documentLoaded; }
    void cancelAllOperations();

    Processor imageProcessor() const { return m_imageProcessor; }
    void setImageProcessor(Processor processor);
    // The same for panels, another one with each processor.
    std::shared_ptr<KXImageProcessorViewModel> imageProcessorWrapper() const
    {
        return m_imageProcessorWrapper;
    }
    std::shared_ptr<KXImage> processedThumbnail() const { return m_processedThumbnail; }
    void setProcessedThumbnail(std::shared_ptr<KXImage> thumbnail);

    // ---- the history; a tool may bring its own steps, on which Undo and Redo work meanwhile

    const History& historyManager(); // of the tool, if any
    const History& pictureHistory(); // of the picture itself: what the document keeps
    void setHistoryManager(History manager);
    History alternateHistoryManager() const { return m_alternateHistoryManager; }
    void setAlternateHistoryManager(History manager);

    // The file itself or, where it has gone or changed since, the copy that the history keeps.
    QUrl cachedUrlForPath(const QString& path);

    bool hasChanges() const; // also while a tool has its own history
    void resetChanges(); // the present state counts as saved
    bool isDocumentEdited() const; // what a window shows; never for a host program

    // ---- the file

    QUrl fileURL() const { return m_fileURL; } // empty: not kept as a document yet
    void setFileURL(const QUrl& url, const QByteArray& version); // see DocumentPackage
    bool isFileOfOthers() const; // who have saved it since this document was read or saved
    QString displayName() const { return m_displayName; }
    void setDisplayName(const QString& name);
    QString nameOfWork() const; // the same without extension: what new files are called
    void setDisplayNameWhenUrlOfContents(const QUrl& url);

    // Into a folder, or one file in its place. A failure leaves an earlier document as it was.
    void saveToURL(
        const QUrl& url, bool isOneFile, std::function<void(const Result<>& written)> completion);

    // Whether the file holds all steps, and is without the photographs: for this document, or as
    // the user likes it, unless it must hold them.
    std::optional<bool> needSaveFullHistory, deleteOrigResources;
    bool savesFullHistory() const;
    static bool mustHoldResources(bool isOneFile);
    bool leavesOutResources(bool isOneFile) const;

    // The document as it is now, with a small picture that is made before. The answer makes its
    // file, which takes a while, on any thread.
    std::function<Result<KXFileWrapper>()> fileWrapper(
        bool saveHistory, bool removeOriginalCachedTextures, bool removeCachedOrigImage);
    void makeQuickLookThumbnail(std::function<void()> completion);
    QByteArray quickLookThumbnailData() const; // JPEG; empty without one

    void close(); // without a question

    // ---- what leaves the editor

    KXExportService& exportService(); // renders the finished picture
    void tellNews(const QString& text); // to be read in passing, on the canvas

    // For what needs the finished picture: applies what a tool has done, and calls. With false when
    // the user stays in the tool.
    void applyChangesBeforeAction(std::function<void(bool isInHandMode)> action);

protected:
    // What a picture made of several exposures does in its own way.
    virtual Processor newImageProcessor();
    virtual void configureImageProcessor();
    virtual void prepareNewPicture(); // the filters that it starts with
    virtual QString loadingTitle() const { return "Loading..."; }
    virtual KXAlert alertForUnreadablePicture(const QString& reason);
    virtual QVariantMap additionalProperties() { return {}; } // what a kept document says besides
    virtual void readAddtionalPropertiesInfo(const QVariantMap& /*packageInfo*/) { }

private:
    void tellWhenUnwritten(KXHistoryManager& history);

    struct Load;
    using LoadRef = std::shared_ptr<Load>;
    void goAndLoad(const LoadRef& load);
    void loadDocument(const LoadRef& load);
    void startLoad(const LoadRef& load);
    void finishLoad(const LoadRef& load, const std::shared_ptr<KXImage>& original,
        const std::shared_ptr<KXImage>& thumbnail);
    std::optional<KXAlert> missingPhotograph();
    void failLoad(const LoadRef& load, const KXAlert& problem);
    void nameFirstLayer(bool isKept);
    void leaveDamagedFile(RestoredStep restored);
    void tellWhenReduced();
    void applyLookOfHost();
    QList<QUrl> urlsToLoad();

    struct Saving;
    void writePackage(const std::shared_ptr<Saving>& saving);
    void finishSaving(const Saving& saving, const Result<>& written);

    std::shared_ptr<KXAppStateService> m_appState;
    History m_historyManager, m_alternateHistoryManager;
    Processor m_imageProcessor;
    std::shared_ptr<KXImageProcessorViewModel> m_imageProcessorWrapper;
    std::shared_ptr<KXImage> m_processedThumbnail, m_quickLookThumbnail;
    std::unique_ptr<KXExportService> m_exportService;

    QString m_originalImagePath, m_originalImageName, m_displayName;
    QUrl m_fileURL;
    QByteArray m_fileVersion;
    QVariantMap m_storedInfo; // of the document as it was read
    bool m_isDamaged = false; // that document
    std::optional<QVariantMap> m_imageProperties;
    bool m_documentLoaded = false;
    std::shared_ptr<void> m_restoring; // covers the window during a slow step of the history

    std::vector<std::function<void(bool)>> m_actionsInHandMode; // wait for that mode
    KXObservers m_transits, m_observers, m_wayToHandMode;
    KXGuard m_guard;
};
