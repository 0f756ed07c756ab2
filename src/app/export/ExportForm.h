#pragma once

#include <QWidget>

class KXSSliderView;
class QComboBox;
class QLabel;
class QLineEdit;
class QStackedWidget;

// Units as TIFF files have them.
inline constexpr int perInch = 2, perCentimeter = 3;

// The controls of an export and how they are laid out. What an item of a popup stands for is its
// data.
class ExportForm : public QWidget {
public:
    enum Resizing { KeepsSize, LongSide, ShortSide, Box };
    enum Tab { NoTab, QualityTab, TiffTab };

    QComboBox* formatPopup;
    QComboBox* colorSpacePopup;
    QComboBox* sharpenPopup;
    QStackedWidget* tabView; // what the format asks for
    KXSSliderView* qualitySlider;
    QComboBox* compressionPopup;
    QComboBox* depthPopup;
    QLineEdit* resolutionField;
    QComboBox* resolutionUnitPopup;
    QComboBox* dimensionsPopup;
    QLineEdit* widthField;
    QLabel* xView;
    QLineEdit* heightField;
    QLabel* sizeLabel;

protected:
    ExportForm();

private:
    QWidget* makeFormatRow();
    QWidget* makeSizeRow();
    QWidget* makeQualityTab();
    QWidget* makeTiffTab();
};
