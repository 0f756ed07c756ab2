#pragma once

#include "batch/KXBatchProcessingController.h"
#include "controllers/KXBundleViewController.h"

#include <QLabel>
#include <QPushButton>

class KXBatchProgressIndicator;

// Follows a run: the picture that is being made, its path and how many are done. Other pages of the
// same screen go into the layout of its view.
class KXBatchProcessViewController : public KXBundleViewController {
public:
    std::shared_ptr<KXBatchProcessingController> processingController;
    std::function<void(bool)> completionHandler;

    KXBatchProgressIndicator* progressIndicator = nullptr;
    QLabel* previewImageView = nullptr; // fits its picture in
    QLabel* destPathLabel = nullptr;
    QLabel* statusLabel = nullptr;
    QPushButton* cancelButton = nullptr;
    QWidget* processingContainer = nullptr; // holds the views above

    virtual void okButtonPressed();
    virtual void cancelButtonPressed();
    virtual void updateMainImage(const QPixmap& image);
    void updateStatusLabel(); // "3 of 12", from the progress

protected:
    QWidget* makeView() override;

private:
    QWidget* makeProgressRows();
};
