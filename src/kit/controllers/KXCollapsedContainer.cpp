#include "controllers/KXCollapsedContainer.h"

#include "animation/alpha.h"
#include "views/subviews.h"

#include <QLayout>

KXCollapsedContainer::KXCollapsedContainer(QWidget* parent)
    : QWidget(parent)
{
    hide();
}

void KXCollapsedContainer::addContentView(QWidget* view, int separatorHeight)
{
    m_contentView = view;
    embedInContainer(view, this);
    layout()->setContentsMargins(0, 0, 0, separatorHeight);
}

void KXCollapsedContainer::setVisible(bool isVisible)
{
    if (m_animation.isRunning()) {
        m_animation.stop();
        finish();
    }
    QWidget::setVisible(isVisible);
}

void KXCollapsedContainer::setVisible(bool isVisible, bool animated)
{
    const bool isRunning = m_animation.isRunning();
    if (isVisible == (isRunning ? m_isExpanding : !isHidden()))
        return;
    if (!animated || !m_contentView || !parentWidget() || !parentWidget()->isVisible())
        return setVisible(isVisible);

    const int target = naturalHeight();
    const int from = isRunning || !isVisible ? height() : 0;
    const int to = isVisible ? target : 0;
    layout()->setEnabled(false);
    m_isExpanding = isVisible;
    setFixedHeight(from);
    QWidget::setVisible(true);
    m_contentView->setGeometry(0, 0, width(), target - layout()->contentsMargins().bottom());
    m_animation.start(0.3, [=, this](double progress) {
        setFixedHeight(int(std::lround(from + (to - from) * progress)));
        if (m_contentView)
            setAlpha(m_contentView, m_isExpanding ? progress : 1 - progress);
        if (progress == 1) {
            finish();
            QWidget::setVisible(m_isExpanding);
        }
    });
}

int KXCollapsedContainer::naturalHeight() const
{
    const int widthOfParent = isHidden() ? parentWidget()->contentsRect().width() : width();
    return layout()->hasHeightForWidth() ? layout()->totalHeightForWidth(widthOfParent)
                                         : layout()->totalSizeHint().height();
}

void KXCollapsedContainer::finish()
{
    setMinimumHeight(0);
    setMaximumHeight(QWIDGETSIZE_MAX);
    layout()->setEnabled(true);
    layout()->activate(); // else it never hears of a content that has changed meanwhile
    if (m_contentView)
        setAlpha(m_contentView, 1);
}
