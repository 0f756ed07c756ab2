#pragma once

#include "basics/KXGuard.h"
#include "hosts/HostSession.h"
#include "photos/ApertureEditManager.h"
#include "time/KXDelayedCall.h"

#include <memory>
#include <optional>

// Has the selected pictures of a photo library edited by the application, several of them as
// exposures of one scene, and brings the result back into the library.
class KXApertureEditPlugin : public ApertureEditPlugIn {
public:
    explicit KXApertureEditPlugin(ApertureEditManager& editManager);
    ~KXApertureEditPlugin() override;

    QWidget* editWindow() override;
    void beginEditSession() override;
    void didImportImageAtPath(const QString& path, const QString& version) override;
    void didNotImportImageAtPath(const QString& path, const QString& error) override;

private:
    void launchApplication();
    QStringList argumentsForBridge();
    void cancelBecauseOf(const QString& title, const QString& problem);
    void takeAnswer(bool isApplied);
    void deleteVersions(qsizetype first);
    void end(bool isOK);

    ApertureEditManager& m_editManager;
    std::unique_ptr<QWidget> m_window;
    QStringList m_versions; // the editable ones
    QString m_resultPath; // empty: the first one is edited in place
    std::optional<HostSession> m_session;
    bool m_isAnswered = false;
    KXDelayedCall m_launch;
    KXGuard m_guard;
};
