#include "canvas/KXPreviewAdditionalToolbar.h"

QWidget* KXPreviewAdditionalToolbar::makeView()
{
    m_container = new KXContainer;
    m_container->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    m_container->hide();
    return m_container;
}

void KXPreviewAdditionalToolbar::showView(QWidget* shown)
{
    view();
    m_container->updateContentWithFitToSize(shown);
    m_container->show();
}

void KXPreviewAdditionalToolbar::hide()
{
    view();
    m_container->removeContent();
    m_container->hide();
}
