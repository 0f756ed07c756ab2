#pragma once

#include "animation/KXAnimation.h"

#include <QString>
#include <QVariant>

// Takes one value of a layer, named by its key path, from here to there.
class KXBasicAnimation {
public:
    // Both handlers may be empty. The completion gets false when the animation is stopped or gone
    // before its end.
    static std::shared_ptr<KXBasicAnimation> animationWithKeyPath(const QString& keyPath,
        std::function<void(bool finished)> completionHandler, std::function<void()> startHandler);

    const QString keyPath;
    QVariant fromValue, toValue; // of one type: a number, point, size, rectangle or color
    double duration = 0.25; // seconds

    // The layer gives the function that takes each value. Calls the start handler.
    void run(std::function<void(const QVariant& value)> setValue);
    void stop();

private:
    KXBasicAnimation(
        const QString& path, std::function<void(bool)> completion, std::function<void()> start);

    std::function<void(bool)> m_completionHandler;
    std::function<void()> m_startHandler;
    KXAnimation m_animation;
};
