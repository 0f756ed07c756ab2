#include "processor/KXHDRImageProcessor.h"

#include "resources/KXSLocalization.h"

void KXHDRImageProcessor::loadWillStart()
{
    m_settingsOfLoad = m_hdrSettings ? *m_hdrSettings : KXHDRSettings();
}

Result<Source::Ref> KXHDRImageProcessor::openSource(
    const QStringList& paths, bool isFast, std::stop_token stop)
{
    if (paths.size() > 1)
        return Failure{localized("Several exposures can't be merged yet.")};
    if (paths.isEmpty())
        return Failure{localized("There is no picture to open.")};
    return Source::open(
        paths.front(), firstSide(isFast), stop, m_settingsOfLoad.singleImageToneMapping);
}
