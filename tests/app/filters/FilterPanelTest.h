#pragma once

#include "../window/WindowTest.h"
#include "filters/KXAdjustListViewController.h"
#include "looks/KXWorkspaceService.h"
#include "sliders/KXSSliderView.h"
#include "time/KXDelayedCall.h"
#include "wait.h"

// The window with a picture and the filters of the default workspace at its right.
class FilterPanelTest : public WindowTest {
protected:
    FilterPanelTest()
    {
        showPicture();
        layer = document->imageProcessor()->activeLayer();
        layer->setWorkspace(KXWorkspaceService::loadDefaultWorkspace());
        EXPECT_TRUE(QTest::qWaitFor([this] { return !titles().empty(); })); // the first is slow
        settle();
    }
    KXSOutlineView* list() const
    {
        return dynamic_cast<KXSOutlineView*>(window->findChild<QWidget*>("outlineView"));
    }
    void settle() // changes of the list are collected for a while
    {
        bool isSettled = false;
        callLater(0.15, [&] { isSettled = true; });
        EXPECT_TRUE(processEventsUntil([&] { return isSettled && showsFilters(); }));
        QCoreApplication::processEvents();
    }
    bool showsFilters() const
    {
        const auto& filters = document->imageProcessor()->activeLayer()->subLayers();
        const auto shown = [](const auto* row) {
            return static_cast<const KXFilterViewController*>(row)->filter().layer();
        };
        const auto rows = list()->items();
        return rows.size() > qsizetype(filters.size())
            && std::ranges::equal(filters, rows.first(filters.size()), {}, {}, shown);
    }

    std::shared_ptr<KXLayer> filter(const QString& name) const
    {
        for (const auto& filter : layer->subLayers())
            if (filter->identifier() == name + "AdjustmentLayer")
                return filter;
        return nullptr;
    }
    std::shared_ptr<KXEffectParameter> parameter(
        const QString& filterName, const QString& name) const
    {
        for (const auto& effect : filter(filterName)->effects())
            if (const auto found = effect->parameterWithIdentifier(name))
                return found;
        return nullptr;
    }

    // The shown rows, by their place among the filters.
    KXFilterViewController* rowAt(int index) const
    {
        return dynamic_cast<KXFilterViewController*>(list()->items()[index]);
    }
    QStringList titles() const
    {
        QStringList titles;
        for (int index = 0; index < 50; ++index)
            if (rowAt(index)->view()->isVisible())
                titles << rowAt(index)->headerController().nameButton->text();
        return titles;
    }
    KXFilterViewController& row(const QString& title) const
    {
        for (int index = 0; index < 50; ++index)
            if (rowAt(index)->filter().filterName() == title)
                return *rowAt(index);
        ADD_FAILURE() << "no filter " << title.toStdString();
        return *rowAt(0);
    }
    bool isOpen(const QString& title) const { return row(title).toolContainer->isVisible(); }
    void click(const QString& title)
    {
        QTest::mouseClick(row(title).headerController().view(), Qt::LeftButton, {}, {150, 10});
        QTest::qWait(400); // the row glides open
    }
    static KXSSliderView& slider(KXFilterViewController& row, const QString& title)
    {
        for (QWidget* view : row.view()->findChildren<QWidget*>("sliderView"))
            if (auto* slider = dynamic_cast<KXSSliderView*>(view); slider->titleString() == title)
                return *slider;
        throw std::runtime_error("no slider " + title.toStdString());
    }

    std::shared_ptr<KXLayer> layer;
};
