#include "develop/KXDCPParameterViewController.h"

#include "controls/DeletableMenuItem.h"
#include "controls/formControls.h"
#include "defaults/KXUserDefaults.h"
#include "dialogs/KXDialogs.h"
#include "document/failures.h"
#include "effects/CameraProfile.h"
#include "effects/KXDCPHelper.h"
#include "files/KXFileManager.h"
#include "picturefiles/KXExifInfo.h"
#include "picturefiles/KXImageUtils.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"
#include "time/threads.h"

static constexpr char builtIn[] = "Veltrix Default";

// ---- the button

QWidget* KXDCPParameterViewController::makeView()
{
    auto* view = new QWidget;
    auto* row = new QHBoxLayout(view);
    row->setContentsMargins({});
    auto* title = new QLabel(localized("Profile"));
    title->setFont(kitFont());
    row->addWidget(title);
    row->addStretch();
    addOutlet(row, dcpButton, "dcpButton");
    dcpButton->setMaximumWidth(200);
    dcpButton->setAccessibleName(localized("Camera Profile"));
    dcpButton->makeMenu = [this] { return makeMenu(); };
    return view;
}

void KXDCPParameterViewController::parameterWillChange() { m_profiles.setParameter(nullptr); }

static QString nameIn(const KXEffectParameter& profile)
{
    return profile.optionalData().toMap()[KXParameterOptionalDataOrigFileNameKey].toString();
}

void KXDCPParameterViewController::parameterDidChange()
{
    m_profiles.setParameter(parameter());
    const QString name = nameIn(*parameter());
    dcpButton->setText(name.isEmpty() ? localized(builtIn) : name);
    dcpButton->setToolTip(parameter()->path());
}

// ---- the menu

std::shared_ptr<KXSuperMenu> KXDCPParameterViewController::makeMenu()
{
    auto menu = m_profiles.makeMenu(applicationToolBarStyle());
    menu->settings.senderPosition = 2;
    addProfile(*menu, KXAppStyleMenuItem::itemWithTitle(localized(builtIn)), {});
    menu->addItem(KXSuperMenuItem::separatorItem());
    if (const auto camera = photograph())
        addProfiles(*menu, "EXTERNAL PROFILES",
            KXDCPHelper::getSystemDCPsForCameraName(camera->cameraName, camera->cameraModel),
            false);
    FileMenu::addAction(*menu, "Load Custom DCP Profile…", m_guard([this] { loadCustomDCP(); }));
    FileMenu::addAction(*menu, "Load DCP Profile From DNG…", m_guard([this] { loadDCPFromDNG(); }));
    menu->addItem(KXSuperMenuItem::separatorItem());
    addProfiles(*menu, "RECENT PROFILES", KXDCPHelper::userDCPs(), true);
    FileMenu::addAction(
        *menu, "Set as Default for This Camera", m_guard([this] { setAsDefaultForThisCamera(); }));
    return menu;
}

void KXDCPParameterViewController::addProfile(
    KXSuperMenu& menu, KXSuperMenuItem* item, const QVariantMap& profile)
{
    const QString path = profile[KXDCPPathKey].toString();
    m_profiles.addFile(menu, item, path);
    item->setChecked(
        parameter()->path() == path && nameIn(*parameter()) == profile[KXDCPNameKey].toString());
}

void KXDCPParameterViewController::addProfiles(
    KXSuperMenu& menu, const char* title, const QList<QVariantMap>& profiles, bool areOwn)
{
    if (profiles.isEmpty())
        return;
    menu.addItem(KXAppStyleMenuItem::itemWithTitle(localized(title)));
    for (const QVariantMap& profile : profiles) {
        const QString name = profile[KXDCPNameKey].toString();
        const auto askToDelete = m_guard([=, this](KXSuperMenuItem*) { deleteDCP(profile); });
        addProfile(menu,
            areOwn ? new DeletableMenuItem(name, 30, {}, askToDelete)
                   : KXAppStyleMenuItem::itemWithTitle(name),
            profile);
    }
    menu.addItem(KXSuperMenuItem::separatorItem());
}

// ---- the camera

std::shared_ptr<const KXExifInfo> KXDCPParameterViewController::photograph() const
{
    const auto picture = mainModel ? mainModel->imageProcessor() : nullptr;
    return picture ? picture->activeLayer()->exifInfo() : nullptr;
}

void KXDCPParameterViewController::setAsDefaultForThisCamera()
{
    m_profiles.endTrial(); // of one that the pointer passed on its way
    if (const auto camera = photograph(); camera && parameter())
        KXDCPHelper::setAsDefaultDcpInfo(
            parameter()->optionalData().toMap(), camera->cameraName, camera->cameraModel);
}

// ---- files of the user

static Result<> done(bool isDone, const char* problem)
{
    return isDone ? Result<>() : Failure{localized(problem)};
}

void KXDCPParameterViewController::loadCustomDCP()
{
    importFile("dcp", "KXDCPLastDirURLKey", [](const QString& path, const QString& copy) {
        const auto profile = CameraProfile::read(path);
        if (!profile)
            return Result<>(profile.error());
        return done(QFile::copy(path, copy), "The file can't be copied.");
    });
}

void KXDCPParameterViewController::loadDCPFromDNG()
{
    importFile("dng", "KXDCPDngLastDirURLKey", [](const QString& path, const QString& copy) {
        return done(KXImageUtils::extractDcpFromDng(path, copy), "Couldn't extract DCP from DNG");
    });
}

void KXDCPParameterViewController::importFile(
    const char* type, const QString& folderKey, const Import& import)
{
    if (KXDCPHelper::userDCPsFolder().isEmpty())
        return;
    const auto panel = std::make_shared<KXFilePanel>();
    panel->allowedFileTypes = {type};
    panel->directory = KXUserDefaults::standardUserDefaults().URLForKey(folderKey).toLocalFile();
    KXDialogs::shared().filePanel(panel, view()->window(), m_guard([=, this](bool ok) {
        if (!ok)
            return;
        const QString path = panel->URLs.front().toLocalFile();
        const QString copy
            = KXDCPHelper::userDCPsFolder() + '/' + QFileInfo(path).completeBaseName() + ".dcp";
        const auto importNew = [=] {
            return QFileInfo::exists(copy)
                ? Result<>(Failure{localized("DCP with the same name already exists")})
                : import(path, copy);
        };
        performBackgroundBlock(
            importNew, m_guard([=, this, changed = parameter()](const Result<>& result) {
                if (!succeeded(result, "The camera profile can't be used.", view()->window()))
                    return;
                KXUserDefaults::standardUserDefaults().setObject(
                    QUrl::fromLocalFile(panel->directory).toString(), folderKey);
                KXDCPHelper::reloadUserDCPs();
                if (changed == parameter())
                    m_profiles.use(copy);
            }));
    }));
}

void KXDCPParameterViewController::deleteDCP(const QVariantMap& profile)
{
    const QString path = profile[KXDCPPathKey].toString();
    const KXAlert question{
        QString("%1 '%2'?")
            .arg(localized("Are you sure you want to delete"), profile[KXDCPNameKey].toString()),
        {}, {localized("Delete"), localized("Cancel")}};
    QWidget* window = view()->window();
    KXDialogs::shared().alert(question, window, m_guard([=, this](KXAlertAnswer answer) {
        if (answer.button != 0
            || !succeeded(KXFileManager::removeIfExistsAtPath(path),
                "The camera profile can't be deleted.", window))
            return;
        KXDCPHelper::reloadUserDCPs();
        if (parameter() && parameter()->path() == path)
            m_profiles.use({});
    }));
}
