// What is typed on the options screen: sizes and names.

#include "batch/KXBatchOptionsViewController.h"

#include "batch/newNames.h"
#include "export/allowedSide.h"
#include "resources/KXSLocalization.h"
#include "text/TextFieldEvents.h"
#include "text/endEditingOnPressOutside.h"
#include "theme/theme.h"
#include "time/threads.h"

#include <QCheckBox>

std::array<QLineEdit*, 4> KXBatchOptionsViewController::sizeFields() const
{
    return {
        longEdgeTextField, shortEdgeTextField, dimensionsWidthTextField, dimensionsHeightTextField};
}

static double numberIn(const QLineEdit* field)
{
    return field->text().replace(',', '.').toDouble();
}

static bool isWithinLimits(const QLineEdit* field)
{
    return numberIn(field) == allowedSide(numberIn(field));
}

void KXBatchOptionsViewController::setSizeFromField(const QLineEdit* field)
{
    const auto edgeIn = [](const QLineEdit* edge) { return int(allowedSide(numberIn(edge))); };
    if (field == longEdgeTextField)
        batchOptions.longEdge = edgeIn(field);
    else if (field == shortEdgeTextField)
        batchOptions.shortEdge = edgeIn(field);
    else
        batchOptions.dimensions
            = {edgeIn(dimensionsWidthTextField), edgeIn(dimensionsHeightTextField)};
}

// Leaves alone what the user is typing.
static void showText(QLineEdit* field, const QString& text)
{
    if (!field->hasFocus() || !field->isModified())
        field->setText(text);
}

void KXBatchOptionsViewController::showSize()
{
    const int type = batchOptions.sizeToFitType;
    sizeToFitPopupButton->setCurrentIndex(type);
    showText(longEdgeTextField, QString::number(batchOptions.longEdge));
    showText(shortEdgeTextField, QString::number(batchOptions.shortEdge));
    showText(dimensionsWidthTextField, QString::number(batchOptions.dimensions.width()));
    showText(dimensionsHeightTextField, QString::number(batchOptions.dimensions.height()));

    longEdgeTextField->setVisible(type == 1);
    shortEdgeTextField->setVisible(type == 2);
    for (QWidget* view : std::initializer_list<QWidget*>{
             dimensionsWidthTextField, dimensionsTimesLabel, dimensionsHeightTextField})
        view->setVisible(type == 3);
    sizeGroup->setRowVisible(longEdgeTextField->parentWidget(), type != 0);
    showSizeLimits();

    dontEnlargeCheckbox->setEnabled(type != 0);
    dontEnlargeCheckbox->setChecked(type == 0 || batchOptions.doNotEnlarge);
}

void KXBatchOptionsViewController::showSizeLimits()
{
    bool areAllWithin = true;
    for (QLineEdit* field : sizeFields()) {
        setTextColor(field, isWithinLimits(field) ? theme().text : theme().warning);
        areAllWithin = areAllWithin && (isWithinLimits(field) || field->isHidden());
    }
    sizeLimitsLabel->setText(localized("%1 to %2").arg(smallestSide).arg(largestSide));
    sizeLimitsLabel->setVisible(!areAllWithin);
}

// Names

std::array<KXBatchOptionsViewController::NamingPart, 3> KXBatchOptionsViewController::namingParts()
{
    return {{{batchOptions.prefixNamingOptions, prefixStringLabel, prefixCounterLabel},
        {batchOptions.baseNameNamingOptions, basenameStringLabel, basenameCounterLabel},
        {batchOptions.suffixNamingOptions, suffixStringLabel, suffixCounterLabel}}};
}

void KXBatchOptionsViewController::setNamesFromFields()
{
    for (const auto& [options, text, counter] : namingParts()) {
        if (numberIn(counter) < 1) {
            counter->setText("1");
            counter->setCursorPosition(1);
        }
        options = {text->text(), int(numberIn(counter))};
    }
}

void KXBatchOptionsViewController::showNaming()
{
    for (const auto& [options, text, counter] : namingParts()) {
        showText(text, options.stringValue);
        showText(counter, QString::number(options.counterStartValue));
    }
    adjustResultFileName();
}

// The real name, which has a number where a photograph of the run has the same.
void KXBatchOptionsViewController::adjustResultFileName()
{
    if (items.empty())
        return;
    performBackgroundBlock(
        [run = items, options = batchOptions] { return nameOfFirstFile(run, options); },
        m_guard([this, example = ++m_examples](const QString& name) {
            if (example == m_examples) // else a later one is on its way
                fileNameSampleLabel->setText(localized("Example:") + ' ' + name);
        }));
}

// Texts that are being edited

void KXBatchOptionsViewController::serveTexts()
{
    auto* events = new TextFieldEvents(view());
    events->didChange = m_guard([this](QLineEdit* field) { controlTextDidChange(field); });
    events->didEndEditing = m_guard([this](QLineEdit* field) { controlTextDidEndEditing(field); });
    for (QLineEdit* field : sizeFields())
        events->follow(field);
    for (const NamingPart& part : namingParts()) {
        events->follow(part.text);
        events->follow(part.counter);
    }
    endEditingOnPressOutside(view());
}

void KXBatchOptionsViewController::controlTextDidChange(QLineEdit* field)
{
    if (std::ranges::count(sizeFields(), field) == 0)
        setNamesFromFields();
    else
        setSizeFromField(field);
    showSizeLimits();
    adjustResultFileName();
}

void KXBatchOptionsViewController::controlTextDidEndEditing(QLineEdit*)
{
    showSize(); // a number out of range was replaced
}
