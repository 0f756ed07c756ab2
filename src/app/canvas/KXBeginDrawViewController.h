#pragma once

#include "controllers/KXBundleViewController.h"

class OverlayLabel;

// Tells over the canvas how a tool begins that waits for a first click or drag.
class KXBeginDrawViewController : public KXBundleViewController {
public:
    OverlayLabel* messageTextField = nullptr;

    void setMessage(const QString& message); // an empty one hides the hint

protected:
    QWidget* makeView() override;
};
