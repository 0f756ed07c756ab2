#include "document/failures.h"

#include "dialogs/KXDialogs.h"
#include "resources/KXSLocalization.h"

bool succeeded(const Result<>& result, const char* titleOfFailure, QWidget* window)
{
    if (!result)
        KXDialogs::shared().alert(
            {localized(titleOfFailure), result.error().text}, window, [](KXAlertAnswer) {});
    return result.has_value();
}
