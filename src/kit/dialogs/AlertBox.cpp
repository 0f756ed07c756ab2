#include "dialogs/AlertBox.h"

#include "resources/KXSLocalization.h"

#include <QCheckBox>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>

#include <numeric>

static constexpr int kInformationWidth = 320; // at least: a narrow column is hard to read

static QString withoutShortcut(QString title) { return title.replace('&', "&&"); }

AlertBox::AlertBox(const KXAlert& alert, std::shared_ptr<KXAlertAnswer> answer, QWidget* window)
    : QMessageBox(window)
{
    addTexts(alert);
    addButtons(alert.buttons.isEmpty() ? QStringList(localized("OK")) : alert.buttons);
    if (!alert.suppressionTitle.isEmpty())
        setCheckBox(new QCheckBox(withoutShortcut(alert.suppressionTitle)));

    connect(this, &QDialog::finished, this, [this, answer] {
        answer->button = int(m_buttons.indexOf(clickedButton()));
        answer->suppressed = answer->button >= 0 && checkBox() && checkBox()->isChecked();
    });
}

void AlertBox::addTexts(const KXAlert& alert)
{
    setText(alert.messageText);
    setInformativeText(alert.informativeText);
    for (QLabel* label : findChildren<QLabel*>())
        label->setTextFormat(Qt::PlainText); // names of files are no markup
    if (auto* information = findChild<QLabel*>("qt_msgbox_informativelabel"))
        information->setMinimumWidth(kInformationWidth);

    auto* message = findChild<QLabel*>("qt_msgbox_label");
    QFont font = message->font();
    font.setBold(true);
    message->setFont(font);
    setContentsMargins(0, 12, 20, 10);
}

// What the alert is for comes last, Cancel before it, everything else at the left.
static QList<int> positionsAsShown(const QStringList& titles)
{
    QList<int> positions(titles.size());
    std::iota(positions.begin(), positions.end(), 0);
    std::ranges::stable_sort(positions, {}, [&](int position) {
        return position == 0 ? 2 : int(titles[position] == localized("Cancel"));
    });
    return positions;
}

void AlertBox::addButtons(const QStringList& titles)
{
    m_buttons.resize(titles.size());
    for (const int position : positionsAsShown(titles)) {
        const QString& title = titles[position];
        QPushButton* button = addButton(withoutShortcut(title), ActionRole); // keeps this order
        m_buttons[position] = button;
        if (titles.size() == 1 || title == localized("Cancel"))
            setEscapeButton(button);
    }
    setDefaultButton(static_cast<QPushButton*>(m_buttons.first()));
}

void AlertBox::keyPressEvent(QKeyEvent* event)
{
    if (event->matches(QKeySequence::Cancel))
        leave();
    else
        QMessageBox::keyPressEvent(event);
}

void AlertBox::closeEvent(QCloseEvent*) { leave(); }

void AlertBox::leave()
{
    if (escapeButton())
        escapeButton()->click();
    else
        reject();
}
