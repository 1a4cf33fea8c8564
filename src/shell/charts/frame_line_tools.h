// The box of drawing tools in the frame: when it shows, and its ways to the active chart.
#pragma once

#include <memory>

#include <QObject>

namespace vexa {

class CommandExecutor;
struct FrameHooks;
class FrameMenus;
class FramePage;
enum class LineTool;
class TDrawView;
class TLineToolBox;
class ToolButton;

class FrameLineTools : public QObject {
 public:
  FrameLineTools(QWidget& window, FrameHooks& hooks, FramePage& page, ToolButton& button);
  ~FrameLineTools() override;

  void BindItems(FrameMenus& menus, CommandExecutor& commands);

 private:
  TDrawView* ActiveChart() const;
  bool ActiveViewTakesLines() const;
  void LineBtnClick();
  void MakeBox();
  void PlaceBox();
  // The box shows while its button is down and the active view takes lines.
  void FollowActiveView();
  void RunBoxCommand(LineTool command);
  void ShowLineSettings();
  void RepaintChartLines(bool reload) const;

  QWidget& window_;
  FramePage& page_;
  ToolButton& button_;
  // Made on first use.
  std::unique_ptr<TLineToolBox> box_;
};

}  // namespace vexa
