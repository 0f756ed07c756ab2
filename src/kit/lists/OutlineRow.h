#pragma once

#include "animation/KXAnimation.h"

#include <QPointer>
#include <QWidget>

#include <memory>

class FocusRing;
class KXBundleViewController;

// A row of a list: the content view of its item, at its place or on the way there.
class OutlineRow : public QWidget {
public:
    OutlineRow(std::shared_ptr<KXBundleViewController> item, QWidget* content);
    ~OutlineRow() override;

    KXBundleViewController* item() const { return m_item.get(); }
    QWidget* itemView() const { return m_itemView; }

    int bottomOffset = 0; // space to the next row
    int heightAt(int width) const;

    QRect place() const { return m_place; } // where it belongs
    void setPlace(const QRect& place);
    void setShift(int shift); // how far below its place it stands
    void glideTo(int shift);

    void lift(); // over the other rows, until it is back at its place
    void sink();

protected:
    void contextMenuEvent(QContextMenuEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void moveEvent(QMoveEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void stand();
    void updateShadow();

    std::shared_ptr<KXBundleViewController> m_item;
    QPointer<QWidget> m_itemView;
    FocusRing* m_focusRing;

    QRect m_place;
    int m_shift = 0;
    int m_goal = 0; // the shift where it stands or glides to
    KXAnimation m_gliding;

    QPointer<QWidget> m_shadow; // while lifted
    QPointer<QWidget> m_viewAbove; // before it was lifted
};
