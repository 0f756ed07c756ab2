#include "animation/KXBasicAnimation.h"

#include <QVariantAnimation>

KXBasicAnimation::KXBasicAnimation(
    const QString& path, std::function<void(bool)> completion, std::function<void()> start)
    : keyPath(path)
    , m_completionHandler(std::move(completion))
    , m_startHandler(std::move(start))
{
}

std::shared_ptr<KXBasicAnimation> KXBasicAnimation::animationWithKeyPath(const QString& keyPath,
    std::function<void(bool)> completionHandler, std::function<void()> startHandler)
{
    return std::shared_ptr<KXBasicAnimation>(
        new KXBasicAnimation(keyPath, std::move(completionHandler), std::move(startHandler)));
}

void KXBasicAnimation::run(std::function<void(const QVariant&)> setValue)
{
    // Only finds the values in between; m_animation moves it.
    const auto values = std::make_shared<QVariantAnimation>();
    values->setDuration(1'000'000);
    values->setStartValue(fromValue);
    values->setEndValue(toValue);

    const auto step = [values, setValue](double progress) {
        values->setCurrentTime(int(progress * values->duration()));
        setValue(values->currentValue());
    };
    m_animation.start(duration, step, m_completionHandler);

    // The start handler may already set the final value, which must not flash up first.
    const QVariant firstValue = fromValue;
    if (const auto handler = m_startHandler)
        handler();
    setValue(firstValue);
}

void KXBasicAnimation::stop() { m_animation.stop(); }
