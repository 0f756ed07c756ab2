// Finishes picture files for the editor, which waits for it:
//
//     ombrix -cm photograph picture    copies the metadata of a photograph into a picture of it
//     ombrix -z picture                compresses a TIFF file
//
// Ends with 0 when that is done, else the file is as it was.

#include "picturefiles/finishing.h"

#include <QCoreApplication>
#include <QDebug>

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    const QStringList arguments = QCoreApplication::arguments().mid(1);
    Result<> done = Failure{"Usage: ombrix -cm photograph picture, or ombrix -z picture"};
    if (arguments.value(0) == "-cm" && arguments.size() == 3)
        done = copyMetadata(arguments[1], arguments[2]);
    else if (arguments.value(0) == "-z" && arguments.size() == 2)
        done = compressTiff(arguments[1]);
    if (done)
        return 0;
    qWarning().noquote() << done.error().text;
    return 1;
}
