#pragma once

#include <QStringList>
#include <QUrl>

#include <functional>
#include <optional>
#include <vector>

// How photographs of one scene were exposed, by what their files say. All of this may be called
// from any thread; what was read of a file is kept until the file changes.

// Stops of light, relative to the middle file. Empty where a file doesn't say.
std::vector<double> exposuresOfFiles(const QStringList& paths);

// The exposure as a light meter tells it: EV at ISO 100. Nothing where the file doesn't say all of
// it.
std::optional<double> lightValueOfFile(const QString& path);

// Darkest first, with the exposures in stops: as the photographer set the compensation where it
// differs in all files, else relative to the middle exposure. Both lists are empty where a file
// doesn't say.
std::pair<QList<QUrl>, QList<double>> sortedByExposure(const QList<QUrl>& urls);

// The same, answered on the main thread.
using SortedByExposure = std::function<void(const QList<QUrl>& urls, const QList<double>& evs)>;
void sortUrlsByEvsWithCompletion(const QList<QUrl>& urls, SortedByExposure completion);

// Same camera, kind of file, size and orientation, taken in one go. True for a file and itself.
bool isBracketWithURL(const QUrl& url, const QUrl& other);

// With true it is the exposure compensation that counts, else the light; files that don't say it
// count as equal.
bool isEqualExposure(const QUrl& url, const QUrl& other, bool isEVsCorrect = false);
double biasValue(const QUrl& url); // exposure compensation in stops; 0 where the file says none

// -1, 0 or 1: taken earlier, darker. Files that don't say when they were taken count from their
// last change.
int compareByDatestampWithURL(const QUrl& url, const QUrl& other);
int compareByExpWithURL(const QUrl& url, const QUrl& other);

void clearMetadataCache();
