#pragma once

#include "controllers/KXBundleViewController.h"
#include "controllers/KXContainer.h"
#include "photos/PhotosUI.h"
#include "time/KXDelayedCall.h"

class DocumentKeys;
class KXDocumentController;
class KXLyrDocument;
class KXMainViewController;
class KXViewController;

// The editor as the extension of a photo library: its top bar and its panels in the library's
// window, for one picture.
class PhotoEditingViewController : public KXBundleViewController,
                                   public PHContentEditingController {
public:
    PhotoEditingViewController();
    ~PhotoEditingViewController() override;

    KXContainer *topContainer = nullptr, *centerContainer = nullptr;

    QWidget* view() override { return KXBundleViewController::view(); }
    bool canHandleAdjustmentData(const PHAdjustmentData&) override { return false; }
    void startContentEditingWithInput(std::shared_ptr<PHContentEditingInput> input) override;
    void finishContentEditingWithCompletionHandler(Finished completion) override;
    void cancelContentEditing() override { clearContent(); }
    bool shouldShowCancelConfirmation() override { return false; }

    std::shared_ptr<KXLyrDocument> mainModel() const { return m_mainModel; }

protected:
    QWidget* makeView() override;
    void viewDidLoad() override;
    void viewWillAppear() override;

private:
    void presentContent();
    void loadContent();
    void clearContent();

    std::shared_ptr<PHContentEditingInput> m_input;
    std::shared_ptr<KXViewController> m_topbarController;
    std::shared_ptr<KXMainViewController> m_mainController;
    std::shared_ptr<KXLyrDocument> m_mainModel;
    std::unique_ptr<DocumentKeys> m_keys; // since the view is in its window
    std::unique_ptr<KXDocumentController> m_files;
    KXDelayedCall m_longLoad;
};
