#pragma once

#include "basics/KXGuard.h"
#include "controllers/KXContainer.h"
#include "time/KXDelayedCall.h"
#include "window/DocumentKeys.h"

#include <QMainWindow>

class KXDocument;

// The window of the program: its place on the screen, its keys, and the whole screen for the
// picture alone.
class KXWindow : public QMainWindow {
public:
    KXWindow();

    KXContainer* const topbarContainer;
    KXContainer* const contentContainer;

    void setMainModel(const std::shared_ptr<KXDocument>& document);

    void switchFitScreen(); // as large as the screen allows, and back
    void switchImageFullScreen(); // as the state of the document says

protected:
    bool event(QEvent* event) override;
    void changeEvent(QEvent* event) override;
    void closeEvent(QCloseEvent* event) override; // ends the program, which has questions first
    bool focusNextPrevChild(bool isNext) override;

private:
    void setImageFullScreen(bool isOn);

    KXWeak<KXDocument> m_mainModel;
    std::optional<Qt::WindowStates> m_stateBefore; // while the picture has the screen
    KXDelayedCall m_rest; // after a change of place, size or state
    KXGuard m_guard;
    DocumentKeys m_keys;
};
