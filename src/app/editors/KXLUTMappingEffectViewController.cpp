#include "editors/KXLUTMappingEffectViewController.h"

#include "dialogs/KXDialogs.h"
#include "document/KXCommonHelper.h"
#include "editors/KXFiltersVCFactory.h"
#include "editors/KXLUTModelCollection.h"
#include "menus/KXAppStyleMenuItem.h"
#include "processes/opening.h"
#include "resources/KXSLocalization.h"
#include "resources/KXServiceUtils.h"
#include "theme/theme.h"

#include <QFileInfo>

static const bool registered
    = KXFiltersVCFactory::registerFilterVC<KXLUTMappingEffectViewController>(
        {"VQRLLUTMappingEffect"});

// ---- the view

QWidget* KXLUTMappingEffectViewController::makeView()
{
    auto* view = new QWidget;
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins(theme().margin, 0, theme().margin, 0);
    rows->setSpacing(2);
    auto* file = new QHBoxLayout;
    file->setSpacing(2);
    rows->addLayout(file);
    addOutlet(file, chooseLutButton, "chooseLutButton");
    chooseLutButton->makeMenu = [this] { return chooseLutMenu(); };
    chooseLutButton->setMaximumWidth(220);
    addOutlet(file, removeButton, "removeButton");
    removeButton->setPictogram("option_close");
    removeButton->setToolTip(localized("Remove"));
    QObject::connect(removeButton, &QAbstractButton::clicked, view, [this] { m_tables.use({}); });
    file->addStretch();
    rows->addSpacing(theme().spacing);
    for (const char* parameter : {"Amount", "Zoom", "Contrast", "Saturation"})
        addContainer(rows, parameter);
    return view;
}

void KXLUTMappingEffectViewController::setViewModel(std::shared_ptr<KXEffectViewModel> model)
{
    const auto effect = model ? model->effect() : nullptr;
    m_tables.setParameter(effect ? effect->parameterWithIdentifier("Texture") : nullptr);
    m_tables.fileWasUsed = &KXLUTModelCollection::addRecentLutPath;
    KXCustomEffectViewController::setViewModel(std::move(model));
}

// Not that of the path: a look has a copy of its own.
static QString nameIn(const KXEffectParameter& table)
{
    const QVariantMap file = table.optionalData().toMap();
    const QString name
        = QFileInfo(file[KXParameterOptionalDataOrigFileNameKey].toString()).fileName();
    return name.isEmpty() ? QFileInfo(table.path()).completeBaseName() : name;
}

void KXLUTMappingEffectViewController::updateUI()
{
    if (KXSSliderView* saturation = sliderOf("Saturation")) {
        saturation->setGradientColors({QColor("#3b3b3b"), QColor("#313831"), QColor("#8db94b"),
            QColor("#2d18d3"), QColor("#c81bab"), QColor("#ea0b12")});
        saturation->setGradientLocations({0, 0.33, 0.56, 0.76, 0.89, 1});
    }
    const auto table = m_tables.parameter();
    const QString path = table ? table->path() : QString();
    chooseLutButton->setText(path.isEmpty() ? localized("Choose LUT") : nameIn(*table));
    chooseLutButton->setToolTip(path);
    removeButton->setHidden(path.isEmpty());
}

// ---- the menu

std::shared_ptr<KXSuperMenu> KXLUTMappingEffectViewController::chooseLutMenu()
{
    auto menu = m_tables.makeMenu(applicationStyle());
    menu->settings.senderPosition = 1;
    FileMenu::addAction(*menu, "Load Custom LUT File...", m_guard([this] { loadLutFile(); }));
    const QString link = KXServiceUtils::externalProperties()["KXDownloadNewLutsLink"].toString();
    if (!link.isEmpty())
        FileMenu::addAction(*menu, "Download New LUT Files...", [link] { openLink(link); });

    const QString selected = m_tables.parameter()->path();
    const QStringList recent = KXLUTModelCollection::recentLutPaths();
    if (!recent.isEmpty()) {
        menu->addItem(KXSuperMenuItem::separatorItem());
        menu->addItem(KXAppStyleMenuItem::itemWithTitle(localized("RECENT LUTS")));
        addTables(*menu, recent, selected);
    }
    menu->addItem(KXSuperMenuItem::separatorItem());
    addTables(*menu, KXLUTModelCollection::bundleLutPaths(), selected);
    return menu;
}

void KXLUTMappingEffectViewController::addTables(
    KXSuperMenu& menu, const QStringList& paths, const QString& selected)
{
    for (const QString& path : paths) {
        auto* item = KXAppStyleMenuItem::itemWithTitle(QFileInfo(path).completeBaseName());
        m_tables.addFile(menu, item, path);
        item->setChecked(path == selected);
    }
}

void KXLUTMappingEffectViewController::loadLutFile()
{
    const auto panel = std::make_shared<KXFilePanel>();
    panel->allowedFileTypes = KXCommonHelper::lookupTableExtensions();
    panel->directory = KXLUTModelCollection::lastFolder();
    KXDialogs::shared().filePanel(
        panel, view()->window(), m_guard([this, panel, table = m_tables.parameter()](bool ok) {
            if (!ok || table != m_tables.parameter())
                return;
            KXLUTModelCollection::setLastFolder(panel->directory);
            m_tables.use(panel->URLs.front().toLocalFile());
        }));
}
