#pragma once

#include "controls/MenuButton.h"
#include "editors/FileMenu.h"
#include "editors/KXParamViewController.h"

// Chooses the camera profile of a camera file: the built-in one, one that the computer has for this
// camera, or one of the user's own, which come from files and can be deleted here.
class KXDCPParameterViewController : public KXParamViewController {
public:
    MenuButton* dcpButton = nullptr;

protected:
    QWidget* makeView() override;
    void parameterWillChange() override;
    void parameterDidChange() override;

private:
    std::shared_ptr<KXSuperMenu> makeMenu();
    void addProfile(KXSuperMenu& menu, KXSuperMenuItem* item, const QVariantMap& profile);
    void addProfiles(
        KXSuperMenu& menu, const char* title, const QList<QVariantMap>& profiles, bool areOwn);
    std::shared_ptr<const KXExifInfo> photograph() const; // or null
    void setAsDefaultForThisCamera();

    void loadCustomDCP();
    void loadDCPFromDNG();
    // Brings a file of this type to a place of its own. (any thread)
    using Import = std::function<Result<>(const QString& path, const QString& copy)>;
    void importFile(const char* type, const QString& folderKey, const Import& import);
    void deleteDCP(const QVariantMap& profile);

    FileMenu m_profiles{*this, "Camera Profile", "Veltrix Default"};
};
