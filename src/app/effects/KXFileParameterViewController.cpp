#include "effects/KXFileParameterViewController.h"

#include "classes/classes.h"
#include "document/KXCommonHelper.h"
#include "document/KXLyrValidateURLs.h"
#include "document/RWCommon.h"
#include "effects/KXLUTMappingEffect.h"
#include "resources/KXBundle.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"
#include "time/threads.h"

#include <QFileInfo>
#include <QLabel>

static const bool registered
    = registerClass<KXFileParameterViewController, KXParamViewController>();

QWidget* KXFileParameterViewController::makeView()
{
    auto* view = new QWidget;
    auto* columns = new QHBoxLayout(view);
    columns->setContentsMargins(0, 4, 0, 4);
    columns->setSpacing(2);
    addOutlet(columns, titleField, "titleField");
    titleField->setFont(kitFont());
    columns->addStretch();
    addOutlet(columns, chooseButton, "chooseButton");
    addOutlet(columns, removeButton, "removeButton");
    chooseButton->setMaximumWidth(180);
    removeButton->setPictogram("option_close");
    removeButton->setToolTip(localized("Remove"));
    QObject::connect(chooseButton, &QAbstractButton::clicked, view, [this] { chooseFile(); });
    QObject::connect(removeButton, &QAbstractButton::clicked, view, [this] {
        if (parameter())
            parameter()->setOptionalData({}, DataType::None);
    });
    return view;
}

void KXFileParameterViewController::parameterDidChange()
{
    const QString path = parameter()->path();
    titleField->setText(localized(
        parameter()->dataType() == DataType::NamedFile ? "Lookup Table" : parameter()->name()));
    chooseButton->setText(
        path.isEmpty() ? localized("Choose...") : QFileInfo(path).completeBaseName());
    chooseButton->setToolTip(path);
    removeButton->setHidden(path.isEmpty());
}

void KXFileParameterViewController::chooseFile()
{
    if (!parameter())
        return;
    if (parameter()->dataType() == DataType::NamedFile)
        return chooseLookupTable();
    RWCommon::selectCustomTexture(view()->window(), m_guard([this](const QUrl& texture) {
        if (!texture.isEmpty())
            setFile(texture.toLocalFile());
    }));
}

void KXFileParameterViewController::chooseLookupTable()
{
    const auto panel = std::make_shared<KXFilePanel>();
    panel->allowedFileTypes = KXCommonHelper::lookupTableExtensions();
    panel->directory = parameter()->path().isEmpty()
        ? resourcesBundle().pathForResource("DefaultLUTs")
        : QFileInfo(parameter()->path()).path();
    KXDialogs::shared().filePanel(panel, view()->window(), m_guard([this, panel](bool ok) {
        if (ok)
            setLookupTable(panel->URLs.front());
    }));
}

void KXFileParameterViewController::setLookupTable(const QUrl& file)
{
    const QString path = file.toLocalFile();
    performBackgroundBlock(
        [=] { return holdsLookupTable(path); }, m_guard([this, file, path](bool isUsable) {
            if (isUsable)
                return setFile(path);
            KXDialogs::shared().alert(KXLyrValidateURLs::alertFileCouldNotBeOpened(file),
                view()->window(), [](const KXAlertAnswer&) {});
        }));
}

// The history keeps a copy, so that the file may move away. A large one takes a while.
void KXFileParameterViewController::setFile(const QString& path)
{
    const Parameter changed = parameter();
    const auto effect = changed ? changed->parent() : nullptr;
    if (!effect)
        return;
    const DataType type = changed->dataType();
    const QVariant data = type == DataType::NamedFile
        ? QVariant(QVariantMap{{KXParameterOptionalDataPathKey, path},
            {KXParameterOptionalDataOrigFileNameKey, QFileInfo(path).fileName()}})
        : QVariant(path);
    performBackgroundBlock(
        [history = effect->historyManager(), path] {
            if (history)
                history->updateCacheTextureWithPath(path);
        },
        [=] { changed->setOptionalData(data, type); });
}
