#include "export/printing.h"

#include "dialogs/KXDialogs.h"
#include "resources/KXSLocalization.h"
#include "sheets/KXProgress.h"
#include "time/threads.h"

#include <QPainter>
#include <QPrintDialog>
#include <QPrinter>

// The largest border that the printer can't reach counts for all sides.
static QRectF printedArea(const QPrinter& printer)
{
    const QRectF paper = printer.paperRect(QPrinter::DevicePixel);
    const QRectF reached = printer.pageLayout().paintRectPixels(printer.resolution());
    const double margin = std::max({reached.left(), reached.top(), paper.width() - reached.right(),
        paper.height() - reached.bottom()});
    return paper.marginsRemoved({margin, margin, margin, margin});
}

bool printPicture(const QImage& picture, QPrinter& printer)
{
    const QRectF area = printedArea(printer);
    printer.setFullPage(true);
    QPainter painter;
    if (!painter.begin(&printer))
        return false;
    QRectF place({}, QSizeF(picture.size()).scaled(area.size(), Qt::KeepAspectRatio));
    place.moveCenter(area.center());
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(place, picture);
    return painter.end() && printer.printerState() != QPrinter::Error;
}

static void print(const QImage& picture, const std::shared_ptr<QPrinter>& printer, QWidget* window,
    const std::function<void()>& didPrint)
{
    std::shared_ptr<void> sheet = KXProgress::progressHold(window, "Printing...");
    performBackgroundBlock([=] { return printPicture(picture, *printer); },
        [=, owner = QPointer(window)](bool isPrinted) mutable {
            sheet.reset();
            if (isPrinted)
                didPrint();
            else if (owner)
                KXDialogs::shared().alert({localized("Print error")}, owner, [](KXAlertAnswer) {});
        });
}

void showPrintPanel(
    const QImage& picture, const QString& name, QWidget* window, std::function<void()> didPrint)
{
    const auto printer = std::make_shared<QPrinter>(QPrinter::HighResolution);
    printer->setDocName(name);
    const bool isWide = picture.width() > picture.height();
    printer->setPageOrientation(isWide ? QPageLayout::Landscape : QPageLayout::Portrait);

    auto* panel = new QPrintDialog(printer.get(), window);
    panel->setAttribute(Qt::WA_DeleteOnClose);
    panel->setOptions(QAbstractPrintDialog::PrintToFile | QAbstractPrintDialog::PrintShowPageSize);
    if (auto* file = panel->findChild<QLineEdit*>("filename")) {
        file->setMinimumWidth(260); // else also the printer's name is cut
        if (file->text().endsWith('/')) // Qt names the file under X11 only
            file->setText(file->text() + name + ".pdf");
    }
    QObject::connect(
        panel, &QDialog::accepted, window, [=] { print(picture, printer, window, didPrint); });
    panel->open();
    if (auto* pages = panel->findChild<QWidget*>("gbPrintRange"))
        pages->hide(); // there is one
}
