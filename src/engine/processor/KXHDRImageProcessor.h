#pragma once

#include "processor/KXHDRSettings.h"
#include "processor/KXImageProcessor.h"

// A picture that may be fitted to the range of a display, and what documents and batches make.
class KXHDRImageProcessor : public KXImageProcessor {
public:
    std::shared_ptr<KXHDRSettings> hdrSettings() const { return m_hdrSettings; }
    void setHdrSettings(std::shared_ptr<KXHDRSettings> settings) { m_hdrSettings = settings; }

protected:
    void loadWillStart() override;
    Result<Source::Ref> openSource(
        const QStringList& paths, bool isFast, std::stop_token stop) override;

private:
    std::shared_ptr<KXHDRSettings> m_hdrSettings; // null: the defaults
    KXHDRSettings m_settingsOfLoad;
};
