#pragma once

#include "basics/KXWeak.h"
#include "models/KXAbstractModel.h"
#include "notifications/KXObservers.h"

class KXImageProcessor;

// Tells its observers when the picture is turned.
class KXImageOrientationModel : public KXAbstractModel {
public:
    class Observer : public KXModelObserver {
    public:
        virtual void imageOrientationDidChange(KXImageOrientationModel*) { }
    };

    void setProcessor(const std::shared_ptr<KXImageProcessor>& processor);
    std::shared_ptr<KXImageProcessor> processor() const { return m_processor.lock(); }
    int orientation() const; // EXIF, 1 to 8; 0 without a picture

private:
    KXWeak<KXImageProcessor> m_processor;
    KXObservers m_observers;
};
