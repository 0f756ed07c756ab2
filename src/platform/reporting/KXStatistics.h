#pragma once

#include <QString>

// What is counted. Each is reported under the name of its function, with the arguments as values.
class KXStatistics {
public:
    static void start();
    static void openedAsPlugin(int owner); // a PluginOwner
    static void imageDidLoad();
    static void exportedToImage();
    static void shareTo(int service);
    static void emailSubscribed();
    static void presetAppliedWithName(const QString& name, const QString& categoryName);
    static void presetAmoundChanged(
        double amount, const QString& forPresetName, const QString& categoryName);
};
