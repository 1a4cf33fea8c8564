// A numeric keypad for entering a password by mouse. Its digits lie elsewhere each time it opens.
#pragma once

#include <array>

#include <QAbstractButton>
#include <QLineEdit>
#include <QPointer>

namespace vexa {

class TXPButton;

class TSoftKeyLayer : public QWidget {
  Q_OBJECT

 public:
  explicit TSoftKeyLayer(QWidget* owner);

  // Opens on `anchor` and types at the end of `target`. It closes when the user turns to anything
  // but that field, and when the field is hidden or its window moved.
  void ShowFor(QLineEdit& target, const QWidget& anchor);

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;
  void showEvent(QShowEvent* event) override;
  void hideEvent(QHideEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  static constexpr size_t kDigitCount = 10;

  TXPButton* AddKey(const char* name, size_t place, int width);
  void Shuffle();
  void Type(const QString& digit);
  bool IsEndedBy(const QObject& watched, const QEvent& event) const;

  std::array<TXPButton*, kDigitCount> digits_{};
  QPointer<QLineEdit> target_;
};

// The small picture of a keyboard that opens it.
class SoftKeyIcon : public QAbstractButton {
  Q_OBJECT

 public:
  explicit SoftKeyIcon(QWidget* parent = nullptr);

 protected:
  void paintEvent(QPaintEvent* event) override;
};

}  // namespace vexa
