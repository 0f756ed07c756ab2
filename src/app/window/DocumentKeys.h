#pragma once

#include "basics/KXWeak.h"
#include "keys/KXKeyRouter.h"

class KXDocument;
class QMenuBar;

// What keys do in a window that shows a document. Those without a command go to the menu bar, if
// there is one.
class DocumentKeys {
public:
    explicit DocumentKeys(QWidget* window, const QMenuBar* menuBar = nullptr);
    void setMainModel(const std::shared_ptr<KXDocument>& document) { m_mainModel = document; }

private:
    bool keyDown(const KXUnicodeValues& pressed);
    void keyUp();

    KXWeak<KXDocument> m_mainModel;
    const QMenuBar* const m_menuBar;
    bool m_isKeyTaken = false; // by a command, which then also gets its repetitions
    bool m_isComparing = false; // while the key is held
    KXKeyRouter m_keys;
};
