#pragma once

#include <QWidget>

class KXLuminocityMaskCell;

// All zones of light from black to white, of which any can be chosen.
class KXLuminocityMaskNumbersBarView : public QWidget {
public:
    KXLuminocityMaskNumbersBarView();

    QList<int> enabledNumbers() const; // the chosen ones, in order
    void setEnabledNumbers(const QList<int>& numbers); // these and no others
    void selectAll();

private:
    QList<KXLuminocityMaskCell*> m_cells;
};
