#pragma once

#include <QDialog>
#include <QVBoxLayout>

#include <functional>

// A window of its own over another one, like the one about the program. Made with new: it deletes
// itself once it was closed.
class KXAbstractOverlayWindow : public QDialog {
public:
    using QDialog::QDialog;

    // Over the middle of the window, if there is one. The completion comes after this window has
    // closed, which hiding doesn't do; what it holds lives until then.
    void showInWindow(QWidget* window, std::function<void()> completion = {});

protected:
    QVBoxLayout* addRows(); // for its content, which also sets the size of the window
    void closeEvent(QCloseEvent* event) override;
};

using KXTopBarLessWindow = KXAbstractOverlayWindow;
using KXSAboutWindow = KXAbstractOverlayWindow;
