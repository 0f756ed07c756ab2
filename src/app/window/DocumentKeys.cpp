#include "window/DocumentKeys.h"

#include "commands/KXKeyEventService.h"
#include "commands/KXUIReaction.h"
#include "commands/KXUserInterfaceService.h"
#include "commands/localKeys.h"
#include "document/KXDocument.h"
#include "keys/menuKeys.h"
#include "notifications/names.h"

DocumentKeys::DocumentKeys(QWidget* window, const QMenuBar* menuBar)
    : m_menuBar(menuBar)
    , m_keys(window)
{
    m_keys.addHandler([this](const KXUnicodeValues& key) { return keyDown(key); });
    m_keys.keyUp = [this](const KXUnicodeValues&) { keyUp(); };
    m_keys.optionKeyDidChange = [](bool isPressed) {
        postNotificationName(KXOptionKeyDidChangeStateNotification, {}, isPressed);
    };
}

static KXUIMark markOfKey(const KXUnicodeValues& key)
{
    return KXUserInterfaceService::sharedInstance().markForUnicodeValues(key);
}

// On some keyboards a sign lies above another one: then Shift belongs to the sign and not to the
// command.
static KXUnicodeValues keyOfCommand(const KXUnicodeValues& pressed)
{
    const auto [character, mask] = commandKey(pressed);
    const bool isSign = character > ' ' && character < 127 && !QChar(character).isLetter();
    return {character,
        isSign && markOfKey({character, mask}) == KXUIIdNotFound
            ? mask & ~quint64(KXUnicodeValues::Shift)
            : mask};
}

bool DocumentKeys::keyDown(const KXUnicodeValues& pressed)
{
    const KXUnicodeValues key = keyOfCommand(pressed);
    if (m_keys.isRepeating() && !KXKeyEventService::repeats(key))
        return m_isKeyTaken;
    if (m_mainModel && m_mainModel->appState()->isImageFullScreen()
        && !KXKeyEventService::imageFullScreenAllowedUnicodeValues(key)) {
        m_mainModel->appState()->setImageFullScreen(false);
        return m_isKeyTaken = true;
    }
    const bool isDone = KXKeyEventService::executeWithMainModel(m_mainModel.lock(), key);
    m_isComparing |= isDone && markOfKey(key) == KXUIIdQuickCompareKeyDown;
    return m_isKeyTaken = isDone || (m_menuBar && performKeyEquivalent(m_menuBar, localKey(key)));
}

// Any key ends it: with another modifier the release of this one may have another name.
void DocumentKeys::keyUp()
{
    const auto document = m_mainModel.lock();
    if (std::exchange(m_isComparing, false) && document)
        KXUIReaction(*document).reactionMark(KXUIIdQuickCompareKeyUp);
}
