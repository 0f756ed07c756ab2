#include "commands/KXUIReaction.h"

#include "classes/classes.h"
#include "commands/KXUIValidator.h"
#include "commands/KXUserInterfaceService.h"
#include "commands/commands.h"
#include "document/KXDocument.h"
#include "document/RWCommon.h"

static const bool registered = registerClass<KXUIReaction>();

static void leaveEffect(KXAppStateService& state)
{
    if (belongsTo(state.currentMode(), ModeFamily::Effect))
        state.transitStartWithRelease(state.modeService().navigationMode());
    else if (belongsTo(state.currentMode(), ModeFamily::Lens))
        state.transitRevert();
}

bool KXUIReaction::react(qint64 mark, const QVariant& object, bool isForced)
{
    const auto document = m_mainModel.lock();
    const Command& command = commandWithMark(mark);
    if (!document || command.mark == KXUIIdNotFound)
        return false;

    const quint64 mode = document->appState()->currentMode();
    if (document->validator()->changeModeMark(mark))
        leaveEffect(*document->appState());
    if (!command.reaction)
        return false;
    if (isForced || document->validator()->enabledMark(mark, object, mode))
        command.reaction(*document, object);
    return true;
}

bool KXUIReaction::reactionMark(qint64 mark, const QVariant& withObject)
{
    return react(mark, withObject, false);
}

bool KXUIReaction::reactionIdentifier(const QString& identifier, const QVariant& withObject)
{
    return reactionMark(
        KXUserInterfaceService::sharedInstance().markForIdentifier(identifier), withObject);
}

bool KXUIReaction::forceReactionMark(qint64 mark) { return react(mark, {}, true); }

bool KXUIReaction::reactionEffectIdentifier(
    const QString& effect, const QString& parameterIdentifier, double deltaValue)
{
    const auto document = m_mainModel.lock();
    const auto processor = document ? document->imageProcessor() : nullptr;
    const auto parameter = RWCommon::effectParameterWithIdentifier(
        parameterIdentifier, effect, processor ? processor->activeLayer() : nullptr);
    if (!parameter || !document->appState()->canShowPanels())
        return false;
    const auto [least, most] = parameter->valueMapper()
        ? std::pair(-100., 100.)
        : std::pair(parameter->minValue(), parameter->maxValue());
    const double place = std::clamp(parameter->sliderValue() + deltaValue, least, most);
    const double value = parameter->valueOfSlider(place);
    if (value == parameter->value()) // at its end: a step would only cut off what can be redone
        return true;
    if (m_turnedParameter.lock() != parameter)
        m_turn = {};
    m_turnedParameter = parameter;
    m_turn.willChange(*parameter, parameter->name(), false);
    parameter->setContinuousChangedValue(value);
    m_turn.end();
    return true;
}
