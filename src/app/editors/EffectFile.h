#pragma once

#include "basics/KXGuard.h"
#include "effects/KXLUTMappingEffect.h"
#include "layers/KXImageEffect.h"

class QWidget;

// Gives an effect a picture, a lookup table or a camera profile to work with. The history first
// keeps a copy, since the file may move away, and a table is read to the end. Meanwhile a newer
// wish takes the place.
class EffectFile {
public:
    using Parameter = std::shared_ptr<KXEffectParameter>;

    // As a step of this name; an empty path takes the file away. With a window it says there why a
    // file can't be used; the effect then stays as it was.
    void use(const QString& path, const Parameter& parameter, const QString& stepName,
        QWidget* window, std::function<void()> whenUsed = {});
    void cancel() { ++m_wish; }
    void remove(const Parameter& parameter); // also the one that is still being read

private:
    quint64 m_wish = 0; // counts
    LookupTable m_table; // of the last one, until the effect has it
    KXGuard m_guard;
};
