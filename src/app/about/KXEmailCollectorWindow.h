#pragma once

#include "basics/KXGuard.h"
#include "sheets/KXAbstractOverlayWindow.h"

class QLabel;
class QLineEdit;
class QProgressBar;
class QPushButton;

// Asks for name and e-mail address, so that the maker can send looks and news.
class KXEmailCollectorWindow : public KXAbstractOverlayWindow {
public:
    KXEmailCollectorWindow();

    QWidget* emailCollectorView = nullptr;
    QLabel* successView = nullptr;
    QLineEdit *nameTextField = nullptr, *emailTextField = nullptr;
    QPushButton* getPresetsButton = nullptr;
    QProgressBar* progressIndicator = nullptr;

private:
    void getPresets();
    void showProgress(bool isShown);
    void showSuccessView();
    void showAlertForEmailCollectorErrorCode(int code);

    KXGuard m_guard;
};
