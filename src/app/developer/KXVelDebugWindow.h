#pragma once

#include "canvas/KXVelDebugModel.h"
#include "notifications/KXObservers.h"
#include "sheets/KXAbstractOverlayWindow.h"

class QCheckBox;
class QFormLayout;
class QLabel;
class QLineEdit;
class QPushButton;

// Sets how the canvas renders its previews, for the document that is shown.
class KXVelDebugWindow : public KXAbstractOverlayWindow {
public:
    static constexpr char name[] = "KXVelDebugWindow"; // by which an open one is found

    KXVelDebugWindow();

    QCheckBox *enableLowResButton = nullptr, *showDevelopButton = nullptr;
    QLineEdit *retinaScale = nullptr, *nonRetinaScale = nullptr, *minSideLengthField = nullptr,
              *maxSideLength = nullptr;
    QLabel* lcpStatusLabel = nullptr;
    QPushButton* resetButton = nullptr;

private:
    void addSwitch(QFormLayout* form, QCheckBox*& box, const char* name, const char* title,
        void (KXVelDebugModel::*set)(bool));
    void addNumber(QFormLayout* form, QLineEdit*& field, const char* name, const char* title,
        double least, double most, void (KXVelDebugModel::*set)(double));
    void reload();

    KXObservers m_observers;
};
