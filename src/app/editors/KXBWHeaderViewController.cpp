#include "editors/KXBWHeaderViewController.h"

#include "editors/KXFiltersVCFactory.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"

static const bool registered
    = KXFiltersVCFactory::registerFilterVC<KXBWHeaderViewController>({"VQRLBWChannelsEffect"});

QWidget* KXBWHeaderViewController::makeView()
{
    auto* view = new QWidget;
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins({});
    rows->setSpacing(4);
    auto* bar = new QHBoxLayout;
    bar->setContentsMargins(theme().margin - 6, 0, theme().margin, 0);
    rows->addLayout(bar);
    addOutlet(bar, advancedButton, "advancedButton");
    bar->addStretch();
    advancedButton->setFlat(true);
    advancedButton->setText(localized("Advanced"));
    QObject::connect(
        advancedButton, &QAbstractButton::clicked, view, [this] { setOpen(!m_isOpen, true); });

    addOutlet(rows, content, "content");
    content->addContentView(m_list.view());
    setOpen(true, false);
    return view;
}

void KXBWHeaderViewController::setOpen(bool isOpen, bool animated)
{
    m_isOpen = isOpen;
    advancedButton->setPictogram(isOpen ? "arrowDown" : "arrowRight");
    content->setVisible(isOpen, animated);
}

void KXBWHeaderViewController::setViewModel(std::shared_ptr<KXEffectViewModel> model)
{
    m_list.setViewModel(model);
    KXEffectViewController::setViewModel(std::move(model));
}
