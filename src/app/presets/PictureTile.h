#pragma once

#include "views/KXTrackingView.h"

// A picture with its name on it, framed while it is chosen.
class PictureTile : public KXTrackingView {
public:
    PictureTile();
    void setPicture(const QImage& picture); // its middle fills the tile
    void setPictogram(const QIcon& pictogram); // in place of a picture
    void setName(const QString& name, const QColor& color);
    bool isSelected() const { return m_isSelected; }
    void setSelected(bool isSelected);

protected:
    virtual int heightBelowName() const { return 0; } // for what stands there

    void paintEvent(QPaintEvent* event) override;

private:
    QImage m_picture;
    QIcon m_pictogram;
    QString m_name;
    QColor m_nameColor;
    bool m_isSelected = false;
};
