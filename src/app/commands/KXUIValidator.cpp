#include "commands/KXUIValidator.h"

#include "commands/KXUserInterfaceService.h"
#include "commands/localKeys.h"
#include "document/KXDocument.h"
#include "menus/keyText.h"
#include "resources/KXSLocalization.h"
#include "tables/commands.h"

static const KXUserInterfaceService& rules() { return KXUserInterfaceService::sharedInstance(); }

KXUIValidator::KXUIValidator(KXDocument& document)
    : m_document(document.shared_from_this())
{
}

quint64 KXUIValidator::modeOr(Mode mode) const
{
    return mode.value_or(m_document ? m_document->appState()->currentMode() : 0);
}

// A painted filter has its own tool, and most commands would spoil it.
static bool isPaintedFilter(const QVariant& object)
{
    const auto layer = object.value<std::shared_ptr<KXLayer>>();
    return layer && layer->kind().isPainted;
}

bool KXUIValidator::enabledMark(qint64 mark, const QVariant& withObject, Mode forMode) const
{
    const Command& command = commandWithMark(mark);
    if (!m_document || !command.doesSomething() || !rules().enabled(command.mark, modeOr(forMode)))
        return false;
    return command.isPossible ? command.isPossible(*m_document, withObject)
                              : !isPaintedFilter(withObject);
}

bool KXUIValidator::hiddenMark(qint64 mark, Mode forMode) const
{
    return rules().hidden(commandWithMark(mark).mark, modeOr(forMode));
}

bool KXUIValidator::changeModeMark(qint64 mark, Mode forMode) const
{
    return rules().changedMode(commandWithMark(mark).mark, modeOr(forMode));
}

bool KXUIValidator::stateMark(qint64 mark) const
{
    const Command& command = commandWithMark(mark);
    if (!m_document || !command.canBeOn())
        return false;
    return command.isOn ? command.isOn(*m_document)
                        : m_document->appState()->isCurrentMode({command.mode});
}

QString KXUIValidator::titleMark(qint64 mark, const QVariant& withObject) const
{
    const Command& command = commandWithMark(mark);
    if (m_document && command.currentTitle)
        return command.currentTitle(*m_document, withObject);
    return command.title ? localized(command.title) : QString();
}

KXUnicodeValues KXUIValidator::keyEquivalentMark(qint64 mark)
{
    // The comparison that a menu turns on and off lasts as long as its key is held.
    const bool isHeld = mark == KXUIIdQuickCompare;
    const auto& keys = commandWithMark(isHeld ? KXUIIdQuickCompareKeyDown : mark).keys;
    return keys.empty() ? KXUnicodeValues() : localKey(keys.front());
}

QString KXUIValidator::toolTipMark(qint64 mark) const
{
    const QString title = titleMark(mark), key = textOfKey(keyEquivalentMark(mark));
    return title.isEmpty() || key.isEmpty() ? title : title + " (" + key + ')';
}

QString KXUIValidator::hintMark(qint64 mark) const
{
    const Command& command = commandWithMark(mark);
    if (!command.hint || !m_document || !rules().enabled(command.mark, modeOr({}))
        || enabledMark(mark))
        return {};
    return localized(command.hint);
}

void KXUIValidator::validate(KXAbstractButton* control) const
{
    const KXUIMark mark = markForUserInterfaceElement(control);
    control->setToolTip(toolTipMark(mark));
    control->setEnabled(enabledMark(mark));
    control->setHidden(hiddenMark(mark));
    control->setChecked(stateMark(mark));
}
