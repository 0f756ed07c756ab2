#include <QApplication>
#include <QMainWindow>

int main(int argc, char** argv)
{
    QApplication application(argc, argv);
    QMainWindow window;
    window.setWindowTitle("Lyrafen");
    window.resize(1280, 800);
    window.show();
    return application.exec();
}
