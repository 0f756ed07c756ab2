#pragma once

#include "sheets/KXAbstractOverlayWindow.h"

#include <QHBoxLayout>
#include <QLineEdit>
#include <QPushButton>

// Asks for a ratio that the menu doesn't have.
class KXCropCustomRatioWindow : public KXAbstractOverlayWindow {
public:
    KXCropCustomRatioWindow();

    QLineEdit *widthTextField = nullptr, *heightTextField = nullptr;
    QPushButton* okButton = nullptr;

    std::function<void(QSizeF ratio)> callback;

private:
    QLineEdit* addSide(QHBoxLayout* row, const char* name, const QString& accessibleName);
    void onOk();
};
