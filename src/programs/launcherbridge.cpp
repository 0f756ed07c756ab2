// The plug-in of a photo library runs this to have its pictures edited:
//
//     launcherbridge arguments... entry      the entry is the desktop entry of the application
//
// The first line that it writes is the answer: "Apply" when the edited picture is there.

#include "processes/applications.h"

#include <QCoreApplication>
#include <QProcess>

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    QStringList arguments = QCoreApplication::arguments().mid(1);
    if (arguments.isEmpty())
        return 1;
    QStringList command = commandOfApplication(arguments.takeLast());
    if (command.isEmpty())
        return 1;
    const QString program = command.takeFirst();
    return QProcess::execute(program, command + arguments); // it writes to the same output
}
