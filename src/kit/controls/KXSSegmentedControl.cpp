#include "controls/KXSSegmentedControl.h"

#include "controls/plainTitle.h"
#include "theme/painting.h"
#include "theme/theme.h"

#include <QAbstractButton>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QPainter>

// Exclusive buttons: a screen reader calls them radio buttons and only the selected one is reached
// by Tab.
class KXSSegmentedControl::Segment : public QAbstractButton {
public:
    explicit Segment(const Style& style)
        : m_style(style)
    {
        setCheckable(true);
        setAutoExclusive(true);
        setFocusPolicy(Qt::TabFocus);
        setAttribute(Qt::WA_Hover);
    }

    QSize sizeHint() const override
    {
        const int width = std::max(widthOfText(m_style.font), widthOfText(m_style.selectedFont));
        return {width + 20, theme().controlHeight};
    }
    QSize minimumSizeHint() const override { return {theme().controlHeight, sizeHint().height()}; }

protected:
    void keyPressEvent(QKeyEvent* event) override
    {
        const bool isMove = event->key() >= Qt::Key_Home && event->key() <= Qt::Key_Down;
        if (isMove) // Home, End and the arrows
            event->ignore(); // the control moves the selection
        else
            QAbstractButton::keyPressEvent(event);
    }

    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        if (m_style.isTabs())
            paintTab(painter);
        else if (isChecked())
            paintShape(painter, knob(), m_style.cornerRadius - 1, theme().selection);
        paintTitle(painter);
        if (showsFocus(this))
            paintFocus(painter, m_style.isTabs() ? rect() : knob(), m_style.cornerRadius - 1);
    }

private:
    int widthOfText(const QFont& font) const
    {
        return QFontMetrics(font).horizontalAdvance(text());
    }
    QRectF knob() const { return rect().adjusted(2, 2, -2, -2); }

    void paintTab(QPainter& painter) const
    {
        if (!isChecked())
            paintShape(painter, rect(), 0, m_style.button);
        const int lines = isChecked() ? m_style.selectedLines : m_style.lines;
        const int width = this->width(), height = this->height();
        const auto paintLine = [&](int line, const QRect& place) {
            if (lines & line)
                paintShape(painter, place, 0, m_style.border);
        };
        paintLine(1, {0, 0, width, 1});
        paintLine(2, {0, 0, 1, height});
        paintLine(4, {width - 1, 0, 1, height});
        paintLine(8, {0, height - 1, width, 1});
        if (isChecked())
            paintShape(painter, QRect(0, height - 2, width, 2), 0,
                isEnabled() ? theme().accent : theme().disabledText);
    }

    void paintTitle(QPainter& painter) const
    {
        const QColor selected = m_style.selectedText;
        const QFont font = isChecked() ? m_style.selectedFont : m_style.font;
        painter.setFont(font);
        painter.setPen(!isEnabled()           ? theme().disabledText
                : isChecked() || underMouse() ? selected
                                              : m_style.text);
        const QString shown
            = QFontMetrics(font).elidedText(text(), Qt::ElideRight, std::max(0, width() - 8));
        painter.drawText(rect(), Qt::AlignCenter | Qt::TextSingleLine, shown);
    }

    const Style& m_style;
};

KXSSegmentedControl::KXSSegmentedControl(QWidget* parent)
    : QWidget(parent)
{
    m_style.text = theme().secondaryText;
    m_style.selectedText = theme().text;
    m_style.button = theme().field;
    m_style.font = kitFont();
    m_style.selectedFont = kitFont(11, QFont::Medium);
    m_style.cornerRadius = theme().cornerRadius;
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->setSpacing(0);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
}

void KXSSegmentedControl::addSegment()
{
    auto* segment = new Segment(m_style);
    const int index = int(m_segments.size());
    connect(segment, &QAbstractButton::clicked, this, [this, index] { select(index); });
    layout()->addWidget(segment);
    m_segments << segment;
}

void KXSSegmentedControl::setTitles(const QStringList& titles)
{
    while (m_segments.size() < titles.size())
        addSegment();
    while (m_segments.size() > titles.size()) {
        Segment* segment = m_segments.takeLast();
        segment->hide();
        segment->deleteLater(); // the user may just have clicked this segment
    }
    for (int i = 0; i < titles.size(); ++i)
        setPlainTitle(m_segments[i], titles[i]);
    setSelectedSegment(m_selectedSegment < titles.size() ? m_selectedSegment : 0);
}

void KXSSegmentedControl::setSelectedSegment(int index)
{
    Segment* segment = m_segments.value(index);
    if (index < 0 || (!segment && !m_segments.isEmpty())) // the titles may come later
        return;
    m_selectedSegment = index;
    if (segment)
        segment->setChecked(true);
}

void KXSSegmentedControl::select(int index)
{
    if (index == m_selectedSegment)
        return;
    m_selectedSegment = index;
    if (const auto report = action)
        report();
}

void KXSSegmentedControl::keyPressEvent(QKeyEvent* event)
{
    const int last = int(m_segments.size()) - 1;
    const QHash<int, int> goals{{Qt::Key_Left, m_selectedSegment - 1},
        {Qt::Key_Up, m_selectedSegment - 1}, {Qt::Key_Right, m_selectedSegment + 1},
        {Qt::Key_Down, m_selectedSegment + 1}, {Qt::Key_Home, 0}, {Qt::Key_End, last}};
    if (!goals.contains(event->key())) {
        QWidget::keyPressEvent(event);
        return;
    }
    if (Segment* next = m_segments.value(goals[event->key()])) {
        next->setFocus(Qt::TabFocusReason);
        next->click();
    }
}

template <class T> void KXSSegmentedControl::change(T Style::*part, const T& value)
{
    m_style.*part = value;
    for (Segment* segment : m_segments) {
        segment->updateGeometry();
        segment->update();
    }
    update();
}

void KXSSegmentedControl::setTextColor(const QColor& color) { change(&Style::text, color); }

void KXSSegmentedControl::setSelectedTextColor(const QColor& color)
{
    change(&Style::selectedText, color);
}

void KXSSegmentedControl::setTitleFont(const QFont& font) { change(&Style::font, font); }

void KXSSegmentedControl::setCornerRadius(double radius) { change(&Style::cornerRadius, radius); }

void KXSSegmentedControl::setBorderColor(const QColor& color) { change(&Style::border, color); }

void KXSSegmentedControl::setButtonColor(const QColor& color) { change(&Style::button, color); }

void KXSSegmentedControl::setSegmentBorderStyle(int lines) { change(&Style::lines, lines); }

void KXSSegmentedControl::setSelectedSegmentBorderStyle(int lines)
{
    change(&Style::selectedLines, lines);
}

void KXSSegmentedControl::paintEvent(QPaintEvent*)
{
    if (m_style.isTabs())
        return;
    QPainter painter(this);
    paintShape(painter, rect(), m_style.cornerRadius, m_style.button, m_style.border);
}
