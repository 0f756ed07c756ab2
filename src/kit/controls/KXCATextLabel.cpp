#include "controls/KXCATextLabel.h"

#include "resources/KXSLocalization.h"
#include "theme/theme.h"

#include <QPainter>

static constexpr int kMargin = 10; // at both sides of the text
static constexpr double kFadeSeconds = 0.25;

KXCATextLabel::KXCATextLabel(QWidget* parent)
    : KXAbstractBackgroundView(parent)
{
    m_text.color = theme().text;
    setFont(kitFont(15));
}

void KXCATextLabel::setTitle(const QString& title)
{
    m_title = title;
    const QString string = title.isEmpty() ? QString() : localized(title);
    setAccessibleName(string);
    fadeTo({string, m_text.color});
    updateGeometry();
}

void KXCATextLabel::setTitleColor(const QColor& color) { fadeTo({m_text.string, color}); }

void KXCATextLabel::fadeTo(Text text)
{
    if (text.string == m_text.string && text.color == m_text.color)
        return; // a fade to the same would flicker
    m_oldText = std::exchange(m_text, std::move(text));
    m_progress = isVisible() && m_isAnimated ? 0 : 1;
    update();
    if (m_progress == 1)
        return;
    m_fading.start(kFadeSeconds, [this](double progress) {
        m_progress = progress;
        update();
    });
}

void KXCATextLabel::setAlignment(Qt::Alignment alignment)
{
    m_alignment = alignment;
    update();
}

void KXCATextLabel::setMultiline(bool isMultiline)
{
    m_isMultiline = isMultiline;
    update();
}

void KXCATextLabel::setImplicitAnimationsEnabled(bool isEnabled) { m_isAnimated = isEnabled; }

QSize KXCATextLabel::sizeHint() const
{
    return {fontMetrics().horizontalAdvance(m_text.string) + 2 * kMargin, fontMetrics().height()};
}

void KXCATextLabel::paintText(QPainter& painter, const Text& text, double alpha) const
{
    const int layout
        = m_isMultiline ? Qt::AlignTop | Qt::TextWordWrap : Qt::AlignVCenter | Qt::TextSingleLine;
    painter.setOpacity(alpha);
    painter.setPen(text.color);
    painter.drawText(rect(), int(m_alignment) | layout, text.string);
}

void KXCATextLabel::paintEvent(QPaintEvent* event)
{
    KXAbstractBackgroundView::paintEvent(event);
    QPainter painter(this);
    if (m_progress < 1)
        paintText(painter, m_oldText, 1 - m_progress);
    paintText(painter, m_text, m_progress);
}
