#include "develop/KXLensAndTransformAdjustVC.h"

#include "commands/KXUIReaction.h"
#include "commands/toolCommands.h"
#include "develop/lensTools.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"

QWidget* KXLensAndTransformAdjustVC::makeView()
{
    auto* view = new QWidget;
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins(0, theme().spacing, 0, theme().margin);
    rows->setSpacing(theme().spacing);
    auto* head = new QHBoxLayout;
    head->setContentsMargins(theme().margin, 0, theme().margin, 0);
    rows->addLayout(head);
    addOutlet(head, titleLabel, "titleLabel");
    titleLabel->setFont(kitFont(12, QFont::DemiBold));
    head->addStretch();
    using namespace KXEditImageScreenAction;
    addButton(head, resetButton, "resetButton", "Reset", KXUIIdResetReaction,
        lensCorrectionCancelled, transformCancelled);
    addButton(head, doneButton, "doneButton", "Done", KXUIIdDoneReaction, lensCorrectionApplied,
        transformApplied);
    resetButton->setToolTip(toolTipOfReset());
    doneButton->setToolTip(toolTipOfDone());
    addOutlet(rows, adjustersContainer, "adjustersContainer");
    return view;
}

void KXLensAndTransformAdjustVC::addButton(QLayout* head, KXButton*& button, const char* name,
    const char* title, qint64 command, const UserEvent& ofLens, const UserEvent& ofTransform)
{
    addOutlet(head, button, name);
    button->setText(localized(title));
    QObject::connect(button, &QAbstractButton::clicked, button, [=, this] {
        const bool isLens = mainModel->appState()->isCurrentMode({KXModeFilterLensCorrection});
        (isLens ? ofLens : ofTransform)().fire();
        KXUIReaction(*mainModel).reactionMark(command);
    });
}

// ---- the document

void KXLensAndTransformAdjustVC::setMainModel(std::shared_ptr<KXDocument> model)
{
    KXViewController::setMainModel(model);
    m_layerObservers.clear();
    if (!model && isViewLoaded())
        adjustersContainer->leaveParameters();
    if (model)
        showActiveLayer();
}

std::vector<KXNotificationObserver> KXLensAndTransformAdjustVC::notificationObserversForMainModel()
{
    const auto show = [this] { showActiveLayer(); };
    return {
        {kKXTransitPostEnterNotification, mainModel->appState(), show},
        {kKXImageProcessorActiveLayerDidChange, mainModel->imageProcessor(), show},
    };
}

void KXLensAndTransformAdjustVC::showActiveLayer()
{
    m_layerObservers.clear();
    const auto group = lensGroup(*mainModel.lock(), mainModel->appState()->toMode());
    if (!group)
        return; // the panel glides away as it was
    // A look may bring a development of its own.
    m_layerObservers.add(KXLayerDidChangeSublayersNotification,
        mainModel->imageProcessor()->activeLayer(), [this] { showActiveLayer(); });
    view();
    titleLabel->setText(localized(group->name));
    adjustersContainer->showParameters(group->parameters, mainModel.lock());
}
