#include "photos/KXApertureEditPlugin.h"

#include "dialogs/KXDialogs.h"
#include "processes/applications.h"
#include "processes/runProcess.h"
#include "resources/KXSLocalization.h"
#include "sharing/handingOver.h"

#include <QCoreApplication>
#include <QDir>
#include <QFileInfo>
#include <QLabel>

static constexpr char applicationIdentifier[] = "com.tarvell.lyrafen2018";
static constexpr char applicationTitle[] = "Lyrafen 2018";

static QString bridgePath() { return QCoreApplication::applicationDirPath() + "/launcherbridge"; }

KXApertureEditPlugin::KXApertureEditPlugin(ApertureEditManager& editManager)
    : m_editManager(editManager)
{
}

KXApertureEditPlugin::~KXApertureEditPlugin() = default;

QWidget* KXApertureEditPlugin::editWindow()
{
    if (!m_window) {
        auto label = std::make_unique<QLabel>(
            localized("Your pictures are being edited in %1.").arg(applicationTitle));
        label->setMargin(40);
        label->setWindowTitle(applicationTitle);
        m_window = std::move(label);
    }
    return m_window.get();
}

void KXApertureEditPlugin::beginEditSession()
{
    m_launch.start(0.5, [this] { launchApplication(); }); // the host shows the window first
}

// ---- the way there

// In lines, as the application's other hosts write it.
static QString base64(const QString& text)
{
    QString encoded = text.toUtf8().toBase64();
    for (qsizetype end = 64; end < encoded.size(); end += 66)
        encoded.insert(end, "\r\n");
    return encoded;
}

QStringList KXApertureEditPlugin::argumentsForBridge()
{
    QStringList paths;
    QString brackets;
    for (const QString& version : std::as_const(m_versions)) {
        paths << m_editManager.pathOfEditableFileForVersion(version);
        brackets += QString::number(paths.last().toUtf8().size()) + ':' + paths.last();
    }
    QStringList arguments{paths.first()};
    if (!m_resultPath.isEmpty())
        arguments = {"-KXResPath", base64(m_resultPath)};
    m_session.emplace(m_guard([this](bool isApplied) { takeAnswer(isApplied); }));
    return arguments << "-KXHDRBracket" << base64(brackets) << "-KXPluginOriginalImageName"
                     << QFileInfo(m_resultPath).completeBaseName() << "-KXSessionToken"
                     << m_session->token() << "-KXAperturePluginOwner"
                     << "-KXPluginMode";
}

void KXApertureEditPlugin::launchApplication()
{
    const QList<QVariantMap> versions
        = m_editManager.editableVersionsOfVersions(m_editManager.selectedVersionIds(), false);
    if (versions.isEmpty())
        return end(false);
    for (const QVariantMap& version : versions)
        m_versions << version["kExportKeyUniqueID"].toString();

    const QString application = applicationEntry(applicationIdentifier);
    if (application.isEmpty() || !QFileInfo::exists(bridgePath()))
        return cancelBecauseOf(
            "Error", QString("Could not find %1 on your computer.").arg(applicationTitle));
    if (m_editManager.canImport()) {
        const auto folder = newFolderToHandOver();
        if (!folder)
            return cancelBecauseOf("Error", folder.error().text);
        const QFileInfo photograph(versions.first()["kExportKeyReferencedMasterPath"].toString());
        m_resultPath = *folder + '/' + photograph.completeBaseName() + "_Lyrafen2018.tiff";
    }
    runProcess(bridgePath(), argumentsForBridge() << application,
        m_guard([this](int) { takeAnswer(false); }),
        m_guard([this](const QString& line) { takeAnswer(line == "Apply"); }));
}

// ---- and back

// The first one counts: of the bridge, of the session, or its end without a word.
void KXApertureEditPlugin::takeAnswer(bool isApplied)
{
    if (std::exchange(m_isAnswered, true))
        return;
    if (m_resultPath.isEmpty()) {
        deleteVersions(1); // the first one is the result
        end(isApplied);
    } else if (isApplied) {
        m_editManager.importImageAtPath(m_resultPath, false, {});
    } else {
        deleteVersions(0);
        end(false);
    }
}

void KXApertureEditPlugin::didImportImageAtPath(const QString&, const QString&)
{
    QFileInfo(m_resultPath).dir().removeRecursively();
    deleteVersions(0);
    end(true);
}

void KXApertureEditPlugin::didNotImportImageAtPath(const QString& path, const QString& error)
{
    cancelBecauseOf(localized("The edited picture could not be imported"),
        error + ' ' + localized("You find it here for a week: %1").arg(path));
}

// ---- the end

void KXApertureEditPlugin::deleteVersions(qsizetype first)
{
    m_editManager.deleteVersions(m_versions.mid(first));
}

void KXApertureEditPlugin::cancelBecauseOf(const QString& title, const QString& problem)
{
    deleteVersions(0);
    KXDialogs::shared().alert(
        {title, problem}, m_window.get(), m_guard([this](KXAlertAnswer) { end(false); }));
}

void KXApertureEditPlugin::end(bool isOK)
{
    isOK ? m_editManager.endEditSession() : m_editManager.cancelEditSession();
}
