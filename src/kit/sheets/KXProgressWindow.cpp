#include "sheets/KXProgressWindow.h"

#include "resources/KXSLocalization.h"
#include "sheets/KXLineProgressView.h"
#include "theme/theme.h"

#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>

static const int panelWidth = 340, panelMargin = 20;

// A title, at its right how far the work is, and below them the line.
KXProgressWindow::KXProgressWindow(const QString& title)
    : m_rows(new QGridLayout(this))
    , m_titleTextField(new QLabel)
{
    setFixedWidth(panelWidth);
    m_rows->setContentsMargins(panelMargin, panelMargin, panelMargin, panelMargin);
    m_rows->setVerticalSpacing(theme().margin);
    m_rows->setColumnStretch(0, 1);
    m_titleTextField->setObjectName("titleTextField");
    m_titleTextField->setFont(kitFont(13, QFont::DemiBold));
    m_titleTextField->setWordWrap(true);
    m_rows->addWidget(m_titleTextField, 0, 0);
    setProgressTitle(title);
}

void KXProgressWindow::setProgressTitle(const QString& title)
{
    m_progressTitle = localized(title.isEmpty() ? "Loading..." : title);
    m_titleTextField->setText(m_progressTitle);
}

ProgressLineWindow::ProgressLineWindow(const QString& title)
    : KXProgressWindow(title)
    , m_percentTextField(new QLabel)
    , m_lineProgressView(new KXLineProgressView)
{
    m_percentTextField->setObjectName("percentTextField");
    QPalette palette = m_percentTextField->palette();
    palette.setColor(QPalette::WindowText, theme().secondaryText);
    m_percentTextField->setPalette(palette);
    m_rows->addWidget(m_percentTextField, 0, 1, Qt::AlignRight | Qt::AlignTop);

    m_lineProgressView->setObjectName("lineProgressView");
    m_titleTextField->setBuddy(m_lineProgressView); // a screen reader names the line by the title
    m_rows->addWidget(m_lineProgressView, 1, 0, 1, 2);
}

void ProgressLineWindow::forceHangAnimation() { m_lineProgressView->forceHangAnimation(); }

void ProgressLineWindow::setCancelBlock(std::function<void()> block)
{
    m_cancelBlock = std::move(block);
    auto* cancelButton = new QPushButton(localized("Cancel"));
    cancelButton->setObjectName("cancelButton");
    cancelButton->setFocusPolicy(Qt::TabFocus);
    connect(cancelButton, &QPushButton::clicked, this, &ProgressLineWindow::cancel);
    m_rows->addWidget(cancelButton, 2, 0, 1, 2, Qt::AlignRight);
}

void ProgressLineWindow::cancel()
{
    if (const auto block = m_cancelBlock) // a copy: it may end this sheet
        block();
}

void ProgressLineWindow::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Escape && !event->isAutoRepeat())
        cancel();
    else
        KXProgressWindow::keyPressEvent(event);
}

void ProgressLineWindow::showState(const QString& text, double progress)
{
    m_percentTextField->setText(text);
    m_lineProgressView->setProgress(progress);
}

KXProgressWithPercentsWindow::KXProgressWithPercentsWindow(const QString& title)
    : ProgressLineWindow(title)
{
    setProgress(0);
}

void KXProgressWithPercentsWindow::setProgress(double progress)
{
    m_progress = progress;
    showState(QString("%1%").arg(100 * progress, 0, 'f', 0), progress);
}

void KXProgressWithPercentsWindow::setShowPercents(bool isShown)
{
    m_percentTextField->setVisible(isShown);
}

KXProgressWithCounterWindow::KXProgressWithCounterWindow(const QString& title)
    : ProgressLineWindow(title)
{
    showCounter();
}

void KXProgressWithCounterWindow::setCounterMaxValue(qint64 value)
{
    m_counterMaxValue = value;
    showCounter();
}

void KXProgressWithCounterWindow::incrementCounter()
{
    ++m_counter;
    showCounter();
}

void KXProgressWithCounterWindow::showCounter()
{
    const QString text = localized("%1 of %2").arg(m_counter).arg(m_counterMaxValue);
    showState(text, m_counterMaxValue > 0 ? double(m_counter) / double(m_counterMaxValue) : 0);
}
