#pragma once

#include "document/KXImageProcessorViewModel.h"
#include "document/KXViewController.h"

class QLabel;

// One line about how the photograph was taken: sensitivity, focal length, aperture. For merged
// exposures also how far they lie apart, and how many they are.
class KXInfoViewController : public KXViewController, public KXImageProcessorObserver {
public:
    QLabel *isoLabel = nullptr, *focalLength = nullptr, *apertureLabel = nullptr,
           *evLabel = nullptr, *imagesCountLabel = nullptr;
    QLabel* noEXIFLabel = nullptr; // in place of all others

    void setMainModel(std::shared_ptr<KXDocument> model) override;
    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

protected:
    QWidget* makeView() override;
    void viewDidLoad() override;

private:
    void didChangeExifInfo(KXImageProcessorViewModel*) override;
    void setViewModel(std::shared_ptr<KXImageProcessorViewModel> model);
    void updateWithImageInfo(const KXExifInfo* info);

    std::shared_ptr<KXImageProcessorViewModel> m_viewModel;
};
