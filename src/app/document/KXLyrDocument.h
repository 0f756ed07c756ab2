#pragma once

#include "document/KXDocument.h"
#include "merging/KXHDRSettings.h"

// A document whose picture may be merged from several exposures, its brackets.
class KXLyrDocument : public KXDocument {
public:
    // Set both before the picture, whose load uses them.
    QList<QUrl> bracketURLs() const { return m_bracketURLs; }
    void setBracketURLs(const QList<QUrl>& urls); // in the order in which they were given
    const std::shared_ptr<KXHDRSettings>& hdrSettings();
    void setHdrSettings(std::shared_ptr<KXHDRSettings> settings)
    {
        m_hdrSettings = std::move(settings);
    }

    QStringList sourcePaths() const override;

    // In stops; none until all files were looked at, and where they don't say.
    std::optional<double> evForURL(const QUrl& url) const;

    // The merge dialog's two buttons.
    void reactionKXUIIdCreateHDR(const QVariantMap& choice); // "urls", "hdrSettingsModel"
    void reactionKXUIIdCancelHDR();

protected:
    Processor newImageProcessor() override;
    void configureImageProcessor() override;
    void prepareNewPicture() override;
    QString loadingTitle() const override { return "Preparing..."; }
    KXAlert alertForUnreadablePicture(const QString& reason) override;
    QVariantMap additionalProperties() override;
    void readAddtionalPropertiesInfo(const QVariantMap& packageInfo) override;

private:
    void sortURLsByEvs();
    void showHDRMergeProgress(unsigned phase);

    QList<QUrl> m_bracketURLs;
    QMap<QUrl, double> m_urlsEVsDic;
    std::shared_ptr<KXHDRSettings> m_hdrSettings;
    KXGuard m_guard;
};
