#include "window/CanvasBar.h"

#include "canvas/KXZoomSelectionController.h"
#include "canvas/zoomPercent.h"
#include "commands/KXUIReaction.h"
#include "document/KXDocument.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"

#include <QHBoxLayout>

CanvasBar::CanvasBar(QWidget* parent)
    : KXAbstractBackgroundView(parent)
    , zoomButton(new KXButton)
    , compareButton(new KXButton)
    , quickCompareButton(new KXButton)
{
    setBackgroundColor(theme().panel);
    setFixedHeight(36);
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(theme().margin, 0, theme().margin, 0);
    row->setSpacing(4);
    row->addStretch();
    for (KXButton* button : {zoomButton, compareButton, quickCompareButton})
        row->addWidget(button);

    zoomButton->setFlat(true);
    zoomButton->setPictogram("arrow_down");
    zoomButton->setPictogramPosition(KXButton::Right);
    zoomButton->setToolTip(localized("Zoom"));
    compareButton->setPictogram("tb_compare_icon");
    compareButton->setToolTip(localized("Compare"));
    compareButton->setCheckable(true);
    quickCompareButton->setPictogram("quick_compare_icon");
    quickCompareButton->setToolTip(localized("Quick Compare (hold)"));

    connect(zoomButton, &KXButton::clicked, this, [this] { m_zoomMenu->show(zoomButton); });
    connect(compareButton, &KXButton::clicked, this, [this] { react(KXUIIdToggleCompare); });
    connect(
        quickCompareButton, &KXButton::pressed, this, [this] { react(KXUIIdQuickCompareKeyDown); });
    connect(
        quickCompareButton, &KXButton::released, this, [this] { react(KXUIIdQuickCompareKeyUp); });
    validate();
}

void CanvasBar::setDocument(const std::shared_ptr<KXDocument>& document)
{
    m_document = document;
    m_observers.clear();
    m_zoomMenu = document ? KXZoomSelectionController::selectionControllerWithMainModel(document)
                          : nullptr;
    if (document) {
        m_observers.add(KXZoomChangeNotification, document, [this] { validate(); });
        for (const char* name : {kKXTransitStartNotification, kKXTransitEndNotification,
                 kKXTopbarCompareNotification, kKXTopbarQuickCompareNotification})
            m_observers.add(name, document->appState(), [this] { validate(); });
    }
    validate();
}

void CanvasBar::react(qint64 mark)
{
    if (const auto document = m_document.lock())
        document->reaction()->reactionMark(mark);
    validate(); // a click has turned the button over, whatever became of it
}

void CanvasBar::validate()
{
    const auto document = m_document.lock();
    const auto isEnabled
        = [&](qint64 mark) { return document && document->reaction()->isEnabled(mark); };
    zoomButton->setEnabled(isEnabled(KXUIIdZoomFit));
    compareButton->setEnabled(isEnabled(KXUIIdToggleCompare));
    quickCompareButton->setEnabled(isEnabled(KXUIIdQuickCompare));
    if (!document)
        return;
    zoomButton->setText(QString("%1%").arg(zoomPercent(document->appState()->imageScale)));
    compareButton->setChecked(document->appState()->isCompareEnabled());
}
