#include "commands/KXKeyEventService.h"

#include "commands/KXUIReaction.h"
#include "commands/KXUIValidator.h"
#include "commands/KXUserInterfaceService.h"
#include "commands/notifications.h"
#include "document/BuildFeatures.h"
#include "document/KXDocument.h"
#include "document/KXInjectorService.h"
#include "document/turning.h"
#include "tables/commands.h"

static bool hasPanel(const char* protocol)
{
    return KXInjectorService::resolveImplementationClassForProtocol(protocol);
}

// ---- keys without a command; each answers whether it did something

static bool showOrHidePanels(KXDocument& document)
{
    const auto state = document.appState();
    if (!state->canShowPanels())
        return false; // there Tab leads from control to control
    postNotificationName(kKXKeyTABDidClickNotification, state);
    return true;
}

static bool selectLayers(KXDocument& document, char16_t arrow)
{
    if (!hasPanel("KXLayerListProtocol"))
        return false;
    postNotificationName(KXKeyUpOrDownArrowDidPressNotification, document.appState(), arrow == 30);
    return true;
}

static bool selectPreset(KXDocument& document, char16_t arrow)
{
    if (!document.appState()->isPresetsVisible() || !hasPanel("KXPresetViewProtocol"))
        return false;
    postNotificationName(
        KXKeyLeftOrRightArrowDidPressNotification, document.appState(), arrow == 28);
    return true;
}

static bool turnPicture(KXDocument& document, char16_t bracket)
{
    if (!canTurnPicture(document))
        return false;
    document.imageProcessor()->rotateFlip(bracket == '[' ? Turn::Left : Turn::Right);
    return true;
}

static bool isArrow(const KXUnicodeValues& key)
{
    return key.character >= 28 && key.character <= 31;
}

static bool performKey(KXDocument& document, const KXUnicodeValues& key)
{
    const auto [character, mask] = key;
    if (isArrow(key) && character >= 30
        && mask == (KXUnicodeValues::Shift | KXUnicodeValues::Function))
        return selectLayers(document, character);
    if (isArrow(key) && character < 30 && mask == KXUnicodeValues::Function)
        return selectPreset(document, character);
    if (key == control('[') || key == control(']'))
        return turnPicture(document, character);
    if (mask != 0)
        return false;
    return character == '\t' && showOrHidePanels(document);
}

// ---- all keys

static KXUIMark markOfKey(const KXUnicodeValues& key)
{
    return KXUserInterfaceService::sharedInstance().markForUnicodeValues(key);
}

// A key that does nothing where it should work seems broken.
static bool tellWhatToDoFirst(KXDocument& document, KXUIMark mark)
{
    const QString hint = KXUIValidator(document).hintMark(mark);
    if (!hint.isEmpty())
        document.tellNews(hint);
    return !hint.isEmpty();
}

bool KXKeyEventService::executeWithMainModel(
    const std::shared_ptr<KXDocument>& document, const KXUnicodeValues& key)
{
    if (!document)
        return false;
    const KXUIMark mark = markOfKey(key);
    if (mark == KXUIIdNotFound)
        return performKey(*document, key);
    if (mark == KXUIIdMaskInvert && !BuildFeatures::shared().keyToInvertMasks)
        return false;
    return KXUIValidator(*document).enabledMark(mark) ? KXUIReaction(*document).reactionMark(mark)
                                                      : tellWhatToDoFirst(*document, mark);
}

bool KXKeyEventService::repeats(const KXUnicodeValues& key)
{
    static const QList<KXUIMark> steps{KXUIIdZoomIn, KXUIIdZoomOut, KXUIIdUndo, KXUIIdRedo,
        KXUIIdBrushSizeInc, KXUIIdBrushSizeDec, KXUIIdBrushSoftInc, KXUIIdBrushSoftDec};
    return isArrow(key) || steps.contains(markOfKey(key));
}

bool KXKeyEventService::imageFullScreenAllowedUnicodeValues(const KXUnicodeValues& key)
{
    static const QList<KXUnicodeValues> allowed{
        ::key('i'), control('+'), control('='), control('-'), control('0'), control('1')};
    return allowed.contains(key);
}
