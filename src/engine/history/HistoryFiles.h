#pragma once

#include "basics/Result.h"
#include "history/HistoryFolder.h"
#include "history/StateFile.h"
#include "layers/PictureState.h"
#include "picturefiles/TextureCache.h"

#include <map>

// Everything that one history keeps on the disk: a state file for each level, masks by their
// content, which levels share, pictures of layers and copies of used files. Any thread.
class HistoryFiles {
public:
    QString path() const { return m_folder.folder("all"); }
    QString resourcesPath() const { return m_folder.folder("all/resources"); }

    TextureCache textures{[this] { return resourcesPath(); }};

    void setOpenedLevels(const QStringList& stateFiles); // the oldest first

    // Name of the state's file; each is written once. Empty for one that nobody holds any more.
    Result<QString> write(const std::weak_ptr<const PictureState>& waiting);

    // The photograph and the size of the canvas are those of the picture as it is now.
    Result<PictureState::Ref> read(const QString& stateFile, const PictureState::Ref& present);

    // False when read() would fail for what is damaged or missing. Quick when asked again.
    bool isWhole(const QString& stateFile);

    void readAhead(const QString& stateFile, QSize canvasSize); // so that read() is quick

    void normalizeTemperatureAndTint(const QString& stateFile); // of an old document

    void keepOnly(const QSet<QString>& stateFiles); // and the masks that they use
    void clear();

    // A folder of the same kind with what these levels need, and nothing else. It stays as it is
    // until the next one is made.
    QString storedPath() const { return m_folder.folder("stored"); }
    Result<> makeStoredFolder(const QSet<QString>& stateFiles);

    double size(const QSet<QString>& stateFiles, bool withOriginals); // in bytes

private:
    Result<QString> fileOfMask(const MaskPixels& pixels);
    Result<MaskPixels> maskInFile(const QString& file, QSize canvasSize);
    std::shared_ptr<const Source> sourceInFile(const QString& texture);
    bool isWholeMask(const QString& file);
    QSet<QString> filesOfLevels(const QSet<QString>& stateFiles);
    const FilesOfState& filesOf(const QString& stateFile);
    const QMap<QString, int>& orientationsOfTextures();
    QVariantMap stateIn(const QString& stateFile) const;

    HistoryFolder m_folder;

    std::mutex m_lock;
    std::map<std::weak_ptr<const PictureState>, QString, std::owner_less<>> m_stateFiles;
    std::map<QString, FilesOfState> m_filesOfStates; // so that each state is read only once
    std::map<quint64, QString> m_maskFiles; // by revision
    std::map<QString, MaskPixels> m_masks; // those read so far
    std::map<QString, bool> m_areWhole; // states and masks that were asked for
    std::map<QString, std::weak_ptr<const Source>> m_sources; // those that may still be there
    std::vector<std::shared_ptr<const Source>> m_sourcesAhead; // until a state takes them
    QStringList m_openedLevels; // until their orientations are known
    QMap<QString, int> m_orientations; // see StateParts
};
