#pragma once

#include "notifications/Notice.h"
#include "views/KXSSpinner.h"

#include <QLabel>
#include <QUrl>

#include <functional>

class RemoveButton;

// Posted by a cell after a click.
struct BatchCellClick {
    QUrl url; // of its picture
    bool isSelected = false; // now
};
inline constexpr Notice<BatchCellClick> KXBatchCellSelected{"KXBatchCellSelected"};

// One picture of a batch.
class KXBatchPreviewCell : public QWidget {
public:
    explicit KXBatchPreviewCell(QWidget* parent = nullptr);

    QUrl imageURL() const { return m_imageURL; }
    void setImageURL(const QUrl& url);
    bool selected() const { return m_isSelected; }
    void setSelected(bool isSelected); // posts nothing

    QLabel* imagePreview; // its picture fills the cell
    KXSSpinner* spinner;
    void hideSpinner();

    std::function<void(const QUrl& url)> deleteCallback; // without one nothing can be deleted
    QPixmap imageRepresentation(); // for a drag
    virtual void prepareForReuse(); // forgets the picture
    void click(); // toggles and posts, also for the keyboard of a grid

    QSize sizeHint() const override { return {134, 90}; }

protected:
    void enterEvent(QEnterEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    QUrl m_imageURL;
    bool m_isSelected = false, m_isPressed = false;
    RemoveButton* m_deleteButton;
};
