#pragma once

#include "controls/formControls.h"

class KXSSliderView;
class QCheckBox;
class QVBoxLayout;

// The controls of the options screen and how they are laid out.
class OptionsForm {
public:
    QComboBox* typePopupButton = nullptr;
    KXSSliderView* jpegQualitySlider = nullptr;
    QComboBox* tiffCompressionPopupButton = nullptr; // its numbers in TIFF files are its data
    QComboBox* depthPopupButton = nullptr; // the bits are its data
    QComboBox* colorSpacePopupButton = nullptr;

    QComboBox* sizeToFitPopupButton = nullptr;
    QLineEdit* longEdgeTextField = nullptr;
    QLineEdit* shortEdgeTextField = nullptr;
    QLineEdit* dimensionsWidthTextField = nullptr;
    QLabel* dimensionsTimesLabel = nullptr;
    QLineEdit* dimensionsHeightTextField = nullptr;
    QLabel* sizeLimitsLabel = nullptr;
    QCheckBox* dontEnlargeCheckbox = nullptr;

    // A section holds the text and the first number of one part of the names.
    QWidget* namingPrefixSectionView = nullptr;
    QLineEdit* prefixStringLabel = nullptr;
    QLineEdit* prefixCounterLabel = nullptr;
    QWidget* namingBaseSectionView = nullptr;
    QLineEdit* basenameStringLabel = nullptr;
    QLineEdit* basenameCounterLabel = nullptr;
    QWidget* namingSuffixSectionView = nullptr;
    QLineEdit* suffixStringLabel = nullptr;
    QLineEdit* suffixCounterLabel = nullptr;
    QLabel* fileNameSampleLabel = nullptr;

    QComboBox* saveToTypeButton = nullptr; // 0 beside the originals, 1 into a folder
    QLabel* outputFolderPathLabel = nullptr;
    QPushButton* chooseFolderButton = nullptr;
    QCheckBox* askForPermissionCheckbox = nullptr;

    QPushButton* addPresetButton = nullptr;
    QPushButton* backButton = nullptr;
    QPushButton* startButton = nullptr;

protected:
    QWidget* makeForm();

    // For a subclass with more to choose: its groups, its rows, and its lists of presets at the
    // left.
    QFormLayout* addGroup(const QString& title, int place = -1); // from above; -1: below all
    QFormLayout* formatGroup = nullptr;
    QFormLayout* sizeGroup = nullptr;
    QFormLayout* namingGroup = nullptr;
    QFormLayout* folderGroup = nullptr;
    QVBoxLayout* presetsColumn = nullptr;

private:
    void addFormatGroup();
    void addSizeGroup();
    void addNamingGroup();
    void addFolderGroup();
    QWidget* makePresetsColumn();
    QWidget* makeScrolledGroups();
    QWidget* makeButtonRow();

    QVBoxLayout* m_groups = nullptr;
};
