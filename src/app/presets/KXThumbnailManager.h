#pragma once

#include "looks/KXPreset.h"
#include "processor/KXImageProcessor.h"
#include "time/KXDelayedCall.h"

#include <QSet>

// Renders the photograph as each look would make it: at full strength, without the layer's mask,
// noise reduction and sharpness, which nobody would see.
//
// One look follows the other, so that the most wanted one at each moment comes next, and a change
// of the picture doesn't wait for the rest. Only what has changed is rendered.
class KXThumbnailManager {
public:
    std::function<KXPresets()> wantedPresets; // the most wanted first
    std::function<void(const QString& uuid)> didUpdate; // the thumbnail of a look is new

    void setImageProcessor(const std::shared_ptr<KXImageProcessor>& processor); // or null
    void setSize(QSize pixels); // the middle of the picture fills it

    void updateThumbnails(double delay); // in seconds, begins anew with each call
    void cancelThumbnails();

    // The last one, at first the plain photograph. Null while there is no picture.
    QImage thumbnail(const QString& uuid);

private:
    struct Thumbnail {
        quint64 key = 0; // of everything that it shows
        QImage image{};
    };

    void refreshThumbnails();
    void renderNext();
    RenderRequest requestWithPreset(const std::shared_ptr<const KXPreset>& preset) const;
    QSize storedSize(int orientation) const;
    const QImage& plainPhotograph();

    std::shared_ptr<KXImageProcessor> m_processor;
    QSize m_size;
    PictureState::Ref m_picture; // the present one, in which each look takes its place
    QSet<QString> m_checked; // looks whose thumbnails show it
    QHash<QString, Thumbnail> m_thumbnails; // by UUID of the look
    struct {
        KXImage::Ref whole; // from which the image was made
        int orientation = 0;
        QImage image;
    } m_plainPhotograph;

    KXDelayedCall m_refresh, m_next;
    std::stop_source m_stop;
    RenderQueue m_renders;
    KXGuard m_guard;
};
