#pragma once

#include "merging/KXHDRSettings.h"
#include "processor/KXImageProcessor.h"

enum class MergePhase : unsigned;

// A picture that may be made of several exposures, and what documents and batches make.
class KXHDRImageProcessor : public KXImageProcessor {
public:
    // Read when a load starts; null: the defaults.
    std::shared_ptr<KXHDRSettings> hdrSettings() const { return m_hdrSettings; }
    void setHdrSettings(std::shared_ptr<KXHDRSettings> settings) { m_hdrSettings = settings; }

    // On the main thread, in order, each at most once in a load: 200 preparing, 0 reading, 1
    // comparing exposures, 2 finding what moved, 3 merging, 4 structure, 5 colors, 6 finishing.
    void setHdrMergePhaseCallback(std::function<void(unsigned phase)> callback)
    {
        m_phaseCallback = std::move(callback);
    }

    // In stops against the middle one, in the order of the files; empty for one picture.
    QList<double> hdrEVValues() const { return exposures(); }

protected:
    Loader makeLoader() override;

private:
    std::function<void(MergePhase)> makeReporter();

    std::shared_ptr<KXHDRSettings> m_hdrSettings;
    std::function<void(unsigned phase)> m_phaseCallback;
    std::shared_ptr<int> m_newestLoad; // earlier ones report nothing any more
};
