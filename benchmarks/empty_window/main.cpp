// empty-window COLOR: the least that a Qt program with a window costs.
#include <QApplication>
#include <QWidget>

int main(int argc, char** argv) {
  const QApplication application(argc, argv);
  QWidget window;
  window.setPalette(QColor(QApplication::arguments().value(1)));
  window.show();
  return QApplication::exec();
}
