#pragma once

#include "document/KXDocument.h"
#include "merging/KXHDRSettings.h"

// A document whose picture may be merged from several exposures, its brackets.
class KXLyrDocument : public KXDocument {
public:
    // What it edits: one photograph, or exposures in the order of their light. It is called after
    // the middle one.
    void setPhotographs(const QList<QUrl>& urls, std::shared_ptr<KXHDRSettings> settings);
    QList<QUrl> bracketURLs() const { return m_bracketURLs; }
    const std::shared_ptr<KXHDRSettings>& hdrSettings();

    QStringList sourcePaths() const override;

    // In stops, as the merge has found them. Before, what the files say: none until all were looked
    // at, and where they don't.
    std::optional<double> evForURL(const QUrl& url) const;

protected:
    Processor newImageProcessor() override;
    void configureImageProcessor() override;
    void prepareNewPicture() override;
    QString loadingTitle() const override { return "Preparing..."; }
    KXAlert alertForUnreadablePicture(const QString& reason) override;
    QVariantMap additionalProperties() override;
    void readAddtionalPropertiesInfo(const QVariantMap& packageInfo) override;

private:
    void setBracketURLs(const QList<QUrl>& urls);
    void sortURLsByEvs();
    void showHDRMergeProgress(unsigned phase);

    QList<QUrl> m_bracketURLs;
    QMap<QUrl, double> m_urlsEVsDic;
    std::shared_ptr<KXHDRSettings> m_hdrSettings;
    KXGuard m_guard;
};
