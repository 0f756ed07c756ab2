#include "developer/KXVelDebugWindow.h"

#include "../window/WindowTest.h"

#include <QCheckBox>
#include <QLineEdit>
#include <QPushButton>

TEST_F(WindowTest, PreviewValuesStayUsable)
{
    KXVelDebugWindow values;
    values.resetButton->click(); // other tests have stored theirs
    const KXVelDebugModel& model = *state->settings<KXVelDebugModel>();
    const struct {
        QLineEdit* field;
        const char *typed, *shown;
    } cases[] = {
        {values.retinaScale, "0.5", "0.5"},
        {values.retinaScale, "half", "0.5"},
        {values.retinaScale, "0", "0.5"},
        {values.retinaScale, "nan", "0.5"},
        {values.minSideLengthField, "300", "300"},
        {values.minSideLengthField, "49", "300"},
        {values.maxSideLength, "1e9", "1700"},
    };
    for (const auto& [field, typed, shown] : cases) {
        field->setText(typed);
        Q_EMIT field->editingFinished();
        EXPECT_EQ(field->text(), shown) << typed;
    }
    EXPECT_EQ(model.lowresRetinaScale(), 0.5);

    values.enableLowResButton->click();
    EXPECT_FALSE(model.enableLowRes());
    values.resetButton->click();
    EXPECT_TRUE(values.enableLowResButton->isChecked());
    EXPECT_EQ(values.minSideLengthField->text(), "200");
}
