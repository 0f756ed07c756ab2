#pragma once

#include <functional>
#include <vector>

// Qt hides a menu before it tells what was chosen, and still uses the menu afterwards. While one of
// these lives, menus keep back what they have to tell; the last one that ends tells it.
class HeldReports {
public:
    HeldReports() { ++s_holders; }
    ~HeldReports();
    HeldReports(const HeldReports&) = delete;
    HeldReports& operator=(const HeldReports&) = delete;

    void addChoice(std::function<void()> report) { s_choice = std::move(report); } // told first
    void add(std::function<void()> report) { s_others.push_back(std::move(report)); }

private:
    static inline int s_holders = 0;
    static inline std::function<void()> s_choice;
    static inline std::vector<std::function<void()>> s_others;
};
