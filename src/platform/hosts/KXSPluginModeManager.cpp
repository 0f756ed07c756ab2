#include "hosts/KXSPluginModeManager.h"

#include "basics/isSmallFile.h"
#include "files/KXFileWrapper.h"
#include "hosts/HostSession.h"
#include "resources/KXSLocalization.h"
#include "time/KXDelayedCall.h"

#include <QCoreApplication>
#include <QDBusConnection>
#include <QFile>
#include <QStringDecoder>
#include <QThread>

#include <csignal>
#include <cstdio>

static const QStringList flagsWithValue{"-KXHDRBracket", "-KXResPath", "-KXPluginOriginalImageName",
    "-KXPresetName", "-KXPresetID", "-KXExportPresets", "-KXSmartObject", "-KXSessionToken"};

// Answers nothing when the text is damaged, like all functions here.
static QByteArray fromBase64(const QString& value)
{
    QByteArray text = value.toUtf8();
    text.removeIf([](char c) { return c == '\r' || c == '\n'; }); // hosts break it into lines
    if (text.size() % 4 != 0)
        return {};
    return *QByteArray::fromBase64Encoding(text, QByteArray::AbortOnBase64DecodingErrors);
}

static QString fromUtf8(const QByteArray& bytes)
{
    QStringDecoder decoder(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    const QString text = decoder(bytes);
    return decoder.hasError() ? QString() : text;
}

// Entries of "<byte count>:<path>" without anything between them.
static QStringList pathsFromBracketList(QByteArray list)
{
    QStringList paths;
    while (!list.isEmpty()) {
        const qsizetype colon = list.indexOf(':');
        const int count = list.left(colon).toInt();
        if (count < 1 || list.left(colon) != QByteArray::number(count)
            || list.size() - colon - 1 < count)
            return {};
        const QString path = fromUtf8(list.mid(colon + 1, count));
        if (path.isEmpty())
            return {};
        paths << path;
        list.remove(0, colon + 1 + count);
    }
    return paths;
}

KXSPluginModeManager& KXSPluginModeManager::sharedManager()
{
    static KXSPluginModeManager manager;
    return manager;
}

void KXSPluginModeManager::configureWithArguments(const QStringList& arguments)
{
    *this = {};
    for (auto argument = arguments.begin(); argument != arguments.end(); ++argument) {
        if (flagsWithValue.contains(*argument)) {
            if (const QString& flag = *argument; ++argument != arguments.end())
                m_values[flag] = *argument;
            else
                break;
        } else if (argument->startsWith('-'))
            m_flags << *argument;
        else if (m_imagePath.isEmpty())
            m_imagePath = *argument;
    }
    if (!isPluginMode())
        *this = {};
}

bool KXSPluginModeManager::isPluginMode() const { return m_flags.contains("-KXPluginMode"); }

PluginOwner KXSPluginModeManager::pluginOwner() const
{
    if (!isPluginMode())
        return PluginOwner::None;
    if (m_flags.contains("-KXPhotoshopPluginOwner"))
        return PluginOwner::Photoshop;
    if (m_flags.contains("-KXAperturePluginOwner"))
        return PluginOwner::Aperture;
    if (m_flags.contains("-KXElementsPluginOwner"))
        return PluginOwner::PhotoshopElements;
    return PluginOwner::Lightroom;
}

bool KXSPluginModeManager::needsSameSize() const
{
    return pluginOwner() == PluginOwner::Photoshop
        || pluginOwner() == PluginOwner::PhotoshopElements;
}

bool KXSPluginModeManager::isProcessAutomatically() const
{
    return m_flags.contains("-KXProcessAutomatically");
}

QString KXSPluginModeManager::imagePath() const { return m_imagePath; }

QStringList KXSPluginModeManager::HDRPaths() const
{
    return pathsFromBracketList(fromBase64(m_values["-KXHDRBracket"]));
}

QStringList KXSPluginModeManager::pathsToOpen() const
{
    const QStringList brackets = HDRPaths();
    return brackets.isEmpty() ? QStringList{m_imagePath} : brackets;
}

QString KXSPluginModeManager::savePath() const
{
    // A damaged path doesn't lead to the picture, which the host wants to keep as it is.
    if (m_values.contains("-KXResPath"))
        return fromUtf8(fromBase64(m_values["-KXResPath"]));
    return m_imagePath;
}

QString KXSPluginModeManager::originalImageName() const
{
    return m_values["-KXPluginOriginalImageName"];
}

QString KXSPluginModeManager::presetName() const { return m_values["-KXPresetName"]; }

QString KXSPluginModeManager::presetID() const { return m_values["-KXPresetID"]; }

QString KXSPluginModeManager::exportPresetsPath() const { return m_values["-KXExportPresets"]; }

QString KXSPluginModeManager::lightroomExtrasResPath() const { return {}; }

bool KXSPluginModeManager::isValidConditionsForPSSmartObject() const
{
    return pluginOwner() == PluginOwner::Photoshop && !m_values["-KXSmartObject"].isEmpty();
}

bool KXSPluginModeManager::psSmartObjectDataExists() const { return !smartPressetData().isEmpty(); }

QByteArray KXSPluginModeManager::smartPressetData() const
{
    constexpr qint64 most = 512 << 20;
    QFile file(m_values["-KXSmartObject"]);
    return isSmallFile(file.fileName(), most) && file.open(QIODevice::ReadOnly) ? file.readAll()
                                                                                : QByteArray();
}

Result<> KXSPluginModeManager::storeSmartPressetData(const QByteArray& data)
{
    if (!isValidConditionsForPSSmartObject())
        return Failure{localized("The host program doesn't keep the editing state.")};
    return KXFileWrapper::regularFile(data).writeToPath(m_values["-KXSmartObject"]);
}

void KXSPluginModeManager::applyPluginMode() { answer("Apply"); }

void KXSPluginModeManager::cancelEditImage() { answer("Cancel"); }

static void endProgram()
{
    callLater(0, [] {
        if (QThread::currentThread()->loopLevel() > 0) // else the next loop would end at once
            QCoreApplication::exit();
    });
}

void KXSPluginModeManager::answer(const char* line)
{
    if (std::exchange(m_hasAnswered, true))
        return;
    std::signal(SIGPIPE, SIG_IGN); // the host may have stopped to listen, or ended
    std::puts(line);
    std::fflush(stdout);
    if (const QString token = m_values["-KXSessionToken"]; !token.isEmpty())
        HostSession::tell(token, qstrcmp(line, "Apply") == 0, QDBusConnection::sessionBus());
    endProgram();
}
