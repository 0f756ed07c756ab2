#include "filters/KXOutlineFooterViewController.h"

#include "lists/ListContent.h"
#include "theme/theme.h"

QWidget* KXOutlineFooterViewController::makeView()
{
    amountContainer = new KXContainer;
    amountContainer->setObjectName("amountContainer");
    amountContainer->setContentsMargins(
        theme().margin, theme().spacing, theme().margin, theme().spacing);
    return amountContainer;
}

void KXOutlineFooterViewController::setMainModel(std::shared_ptr<KXDocument> model)
{
    KXViewController::setMainModel(model);
    setImageProcessorModel(model ? model->imageProcessorWrapper() : nullptr);
}

std::vector<KXNotificationObserver>
KXOutlineFooterViewController::notificationObserversForMainModel()
{
    return {{KXDocumentNotification::didChangeImageProcessorWrapper, mainModel,
        [this] { setImageProcessorModel(mainModel->imageProcessorWrapper()); }}};
}

void KXOutlineFooterViewController::setImageProcessorModel(
    std::shared_ptr<KXImageProcessorViewModel> model)
{
    if (model == m_imageProcessorModel)
        return;
    if (m_imageProcessorModel)
        m_imageProcessorModel->removeObserver(this);
    m_imageProcessorModel = std::move(model);
    if (m_imageProcessorModel)
        m_imageProcessorModel->addObserver(this);
    didChangeActiveLayer(m_imageProcessorModel.get());
}

void KXOutlineFooterViewController::didChangeActiveLayer(KXImageProcessorViewModel* model)
{
    view();
    m_amountViewController.reset();
    if (!model || !model->activeLayer())
        return;
    m_amountViewController
        = std::make_unique<KXLayerEffectsAmountViewController>(model->activeLayer());
    amountContainer->addContentWithFitToSize(m_amountViewController->view());
    placeInTabOrder(amountContainer, m_amountViewController->view());
}
