#include "menus/HeldReports.h"

HeldReports::~HeldReports()
{
    if (--s_holders > 0)
        return;

    // Taken out first: what a report does may bring new ones.
    const auto choice = std::exchange(s_choice, {});
    const auto others = std::exchange(s_others, {});
    if (choice)
        choice();
    for (const auto& report : others)
        report();
}
