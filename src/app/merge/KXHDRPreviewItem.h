#pragma once

#include "basics/KXGuard.h"
#include "controls/RemoveButton.h"
#include "document/Exposure.h"
#include "notifications/KXObservers.h"
#include "pictures/KXImage.h"
#include "views/KXSSpinner.h"

#include <QLabel>
#include <QPixmap>

// One exposure in the merge dialog: its picture with the exposure value below. The button that
// removes it shows while the pointer or the keyboard is there.
class KXHDRPreviewItem : public QWidget {
public:
    explicit KXHDRPreviewItem(QWidget* parent = nullptr);
    ~KXHDRPreviewItem() override;

    void setExposure(const Exposure& exposure, bool canRemoved); // shows once it is loaded
    void loadThumbnail(); // sharp enough for the present size
    std::function<void(const QUrl& url)> deleteHandler;

    QLabel* evValueLabel;
    KXSSpinner* spinner;
    RemoveButton* deleteButton;

protected:
    void enterEvent(QEnterEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    bool isLoaded() const { return m_exposure.isPlaced && m_thumbnail; }
    void validateUI();
    QPixmap pictureOfSize(QSize pixels, double ratio);

    Exposure m_exposure;
    bool m_canRemoved = false;
    std::optional<KXImage::Ref> m_thumbnail; // null: the file can't be read
    int m_sideOfThumbnail = 0; // as asked for; the picture may be smaller
    std::stop_source m_loading;
    QPixmap m_picture; // as last painted
    KXGuard m_guard;
    KXObservers m_observers;
};
