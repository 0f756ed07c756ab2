/*
 * A floating panel with picture, name and description of one filter, which can be filled again for
 * another row. showFilter() sets the contents, lets the panel take the size they need and only
 * then places it, in coordinates of the window.
 */
#include "catalog/FilterTooltip.h"

#include "controls/formControls.h"
#include "resources/KXSLocalization.h"
#include "resources/pictures.h"
#include "theme/theme.h"

#include <QVBoxLayout>

static constexpr QSize sizeOfPicture(210, 140);

FilterTooltip::FilterTooltip(QWidget* window)
    : KXArrowCursorView(window)
    , m_picture(new QLabel)
    , m_title(new QLabel)
    , m_description(secondaryLabel())
{
    setObjectName("tooltipContainer");
    setAttribute(Qt::WA_TransparentForMouseEvents);
    setBackgroundColor(theme().panel);
    setBorderColor(theme().line);
    setCornerRadius(6);
    auto* rows = new QVBoxLayout(this);
    rows->setContentsMargins(8, 8, 8, theme().margin);
    m_title->setFont(kitFont(12, QFont::DemiBold));
    m_description->setWordWrap(true);
    for (QLabel* label : {m_picture, m_title, m_description}) {
        label->setFixedWidth(sizeOfPicture.width());
        rows->addWidget(label);
    }
}

void FilterTooltip::showFilter(
    const FilterKind& filter, const QString& name, const QRect& row, const QRect& list)
{
    const QIcon picture = properImageNamed(filter.picture + "_after");
    m_picture->setPixmap(picture.pixmap(sizeOfPicture));
    m_picture->setHidden(picture.isNull());
    m_title->setText(name);
    m_description->setText(localized(filter.tooltip));
    adjustSize();
    // With a list from 100 to 500 and a height of 250, a row centered at 480 gives 355, which is
    // cut to 250. If the tooltip is taller than the list, max() keeps the upper bound from falling
    // below the lower one, as std::clamp() requires.
    const int lowest = std::max(list.top(), list.bottom() + 1 - height());
    move(
        list.left() - width() - 4, std::clamp(row.center().y() - height() / 2, list.top(), lowest));
    show();
    raise();
}
