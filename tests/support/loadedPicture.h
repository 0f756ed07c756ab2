#pragma once

#include "processor/KXImageProcessor.h"
#include "wait.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

// Reads files as a document does, and waits for them.
template <class Processor = KXImageProcessor>
std::shared_ptr<Processor> loadedPicture(const QList<QUrl>& urls)
{
    const auto processor = std::make_shared<Processor>();
    bool isDone = false;
    processor->loadImageFromURLs(urls, false, [&](const auto&, const auto&) { isDone = true; });
    EXPECT_TRUE(processEventsUntil([&] { return isDone; }));
    return processor;
}

// A gray picture of this size.
inline std::shared_ptr<KXImageProcessor> loadedPicture(QSize size)
{
    const QTemporaryDir folder;
    QImage photograph(size, QImage::Format_Grayscale8);
    photograph.fill(Qt::gray);
    photograph.save(folder.filePath("photograph.png"));
    return loadedPicture({QUrl::fromLocalFile(folder.filePath("photograph.png"))});
}
