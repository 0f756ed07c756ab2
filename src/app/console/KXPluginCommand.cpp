#include "console/KXPluginCommand.h"

#include "commands/KXUIReaction.h"
#include "commands/KXUIValidator.h"
#include "commands/KXUserInterfaceService.h"
#include "console/EffectDial.h"
#include "document/KXDocument.h"
#include "effects/Effect.h"

#include <QJsonDocument>
#include <QJsonObject>

#include <numbers>

// ---- the line

std::optional<KXPluginCommand> KXPluginCommand::commandFromJSON(const QString& json)
{
    const QJsonObject line = QJsonDocument::fromJson(json.toUtf8()).object(); // or an empty one
    const QJsonValue type = line["type"], name = line["name"], delta = line["deltaValue"],
                     parameters = line["commandParameters"];
    const bool isWhole = type.isString() && name.isString()
        && (delta.isDouble() || (delta.isUndefined() && type == "command"))
        && (parameters.isUndefined() || parameters.isDouble() || parameters.isString());
    if (!isWhole)
        return {};

    KXPluginCommand command;
    command.m_type = type.toString();
    command.m_name = name.toString();
    command.m_deltaValue = delta.toDouble();
    command.m_commandParameters = parameters.toVariant();
    return command;
}

// ---- what may be asked for

static bool isForConsole(KXUIMark mark)
{
    static const QList<KXUIMark> filesAndHosts{KXUIIdOpenDocument, KXUIIdPresetsFolder,
        KXUIIdWorkspacesFolder, KXUIIdBatch, KXUIIdShare, KXUIIdExportToImage, KXUIIdAddImageLayer,
        KXUIIdAddBracketItemImageLayer, KXUIIdPluginApply, KXUIIdPluginCancel};
    return !filesAndHosts.contains(mark);
}

// "{3, 2}", or nothing
static QVariant sizeFrom(const QString& text)
{
    static const QRegularExpression form(R"(^\{\s*([\d.]+)\s*,\s*([\d.]+)\s*\}$)");
    const auto sides = form.match(text);
    if (!sides.hasMatch())
        return {};
    return QSizeF(sides.captured(1).toDouble(), sides.captured(2).toDouble());
}

static QVariant objectOfCommand(KXUIMark mark, const QVariant& parameters)
{
    switch (mark) {
    case KXUIIdCropAspectRatio:
        return sizeFrom(parameters.toString());
    case KXUIIdResetEffectParameter:
    case KXUIIdChangeFilterTab: {
        const QStringList names = parameters.toString().split('/');
        return QVariantMap{{"effectID", names.front()}, {"parameterID", names.back()}};
    }
    default:
        return parameters;
    }
}

// What one step of a dial means to the command.
static double stepOf(KXUIMark mark)
{
    switch (mark) {
    case KXUIIdCropRotate:
    case KXUIIdChangeGradientRotate:
    case KXUIIdChangeRadialGradientRotate:
        return std::numbers::pi / 360; // half a degree
    case KXUIIdChangePresetAmount:
        return 0.01;
    case KXUIIdCropLeft:
    case KXUIIdCropRight:
    case KXUIIdCropUp:
    case KXUIIdCropDown:
    case KXUIIdAdjustCropSize:
        return 10; // pixels of the photograph, as without a number
    default:
        return 1;
    }
}

void KXPluginCommand::executeCommand(KXDocument& document) const
{
    const bool isDial = m_type == "dial";
    if (!isDial && m_type != "command")
        return moveValue(document);

    const KXUIMark mark = KXUserInterfaceService::sharedInstance().markForIdentifier(m_name);
    const QVariant object = isDial ? QVariant(m_deltaValue * stepOf(mark))
                                   : objectOfCommand(mark, m_commandParameters);
    // Asked before, as some commands end the tool in use first.
    if (isForConsole(mark) && KXUIValidator(document).enabledMark(mark, object))
        KXUIReaction(document).reactionMark(mark, object);
}

static double stepOf(const ParameterKind& parameter)
{
    const bool isSwitchOrMenu
        = parameter.discreteValuesMultiplier > 0 || !parameter.discreteValues.isEmpty();
    return isSwitchOrMenu ? 10 : (parameter.maxValue - parameter.minValue) / 100;
}

void KXPluginCommand::moveValue(KXDocument& document) const
{
    const EffectKind* effect = effectKind(m_type);
    if (!effect)
        return;
    const auto found = std::ranges::find(effect->parameters, m_name, &ParameterKind::identifier);
    if (found != effect->parameters.end() && found->hasRow)
        document.appState()->settings<EffectDial>()->turn(
            document, m_type, m_name, m_deltaValue * stepOf(*found));
}
