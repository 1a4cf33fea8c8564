#include "drawing/windows/line_tool_box.h"

#include <QMouseEvent>

#include "core/settings/setting_changes.h"
#include "drawing/model/line_defaults.h"
#include "drawing/windows/pen_controls.h"
#include "drawing/windows/tool_glyphs.h"
#include "platform/os/format.h"
#include "ui/controls/buttons/speed_button.h"
#include "ui/layout/make.h"

namespace vexa {
namespace {

constexpr IntSetting kLineSnap{ConfigFile::kDefUi, "UI", "LineSnap", 1};
constexpr IntSetting kToolBoxFolded{ConfigFile::kDefUi, kDrawLineSection, "Show", 0};

constexpr int kBoxCaptionHeight = 19, kBoxBorder = 3;
constexpr int kToolPitch = 26, kToolsPerRow = 4;
constexpr QSize kToolSize(25, 25);
constexpr int kToolGroup = 7, kPlanetGroup = 1;
constexpr Color kBoxCaptionColor = Rgb(85, 112, 143);

constexpr struct ToolButton {
  int tag;
  const char* name;
  const char* hint;
} kToolButtons[] = {
    {1, "B1", "两点直线"},
    {30, "BHalf_line", "射线"},
    {2, "B2", "两点线段"},
    {3, "B3", "平行线"},
    {31, "BPassage", "通道线"},
    {24, "B24", "水平线"},
    {25, "B25", "垂直线"},
    {26, "B26", "上45度"},
    {27, "B27", "下45度"},
    {32, "BLineSegmentArrow", "箭头线段"},
    {8, "B8", "矩形"},
    {33, "BTriangle", "三角形"},
    {38, "BEllipse", "椭圆"},
    {4, "B4", "正弦线"},
    {35, "BPolyArc", "多圆弧"},
    {7, "B7", "圆弧"},
    {34, "BWaveRule", "波浪尺"},
    {5, "B5", "黄金分割线"},
    {6, "B6", "百分比线"},
    {11, "B11", "周期线"},
    {10, "B10", "费波拉契周期"},
    {36, "BFabEx", "斐波那契扩展"},
    {12, "B12", "速阻线"},
    {9, "B9", "甘氏线"},
    {13, "B13", "线形回归带"},
    {14, "B14", "回归通道"},
    {37, "B4Line", "量度目标"},
    {15, "B15", "文字"},
    {39, "BSurvey", "测距工具"},
    {28, "B28", "行星周期"},
    {16, "B16", "上箭头"},
    {22, "B22", "右上箭头"},
    {23, "B23", "左上箭头"},
    {17, "B17", "下箭头"},
    {20, "B20", "右下箭头"},
    {21, "B21", "左下箭头"},
    {18, "B18", "删除画线"},
    {19, "B19", "全部删除"},
    {40, "BHide", "隐藏"},
    {41, "BHideAll", "全部隐藏"},
    {42, "BShowAll", "全部显示"},
    {43, "BSettings", "设置"},
};

// The button that folds the box stands apart from the tools.
constexpr int kFoldPosition = std::size(kToolButtons) + 1;
constexpr int kToolsHeight = (kFoldPosition / kToolsPerRow + 1) * kToolPitch;
constexpr int kFoldedBoxHeight = kBoxCaptionHeight + kToolsHeight + 5;
constexpr int kOpenBoxHeight = kFoldedBoxHeight + 100;

bool ActsAtOnce(LineTool tool) {
  using enum LineTool;
  return tool == kDeleteAll || tool == kHideAll || tool == kShowAll || tool == kSettings;
}

QRect ToolCell(int position) {
  return {QPoint(position % kToolsPerRow, position / kToolsPerRow) * kToolPitch, kToolSize};
}

}  // namespace

TLineToolBox::TLineToolBox(QWidget* frame) : TPanel(frame), client_(new QWidget(this)) {
  setObjectName("LineToolBox");
  setWindowTitle("画线");
  setFixedWidth(kWidth);
  setCursor(Qt::ArrowCursor);
  // Or a click beside its controls would reach the frame, and move the focus there.
  setAttribute(Qt::WA_NoMousePropagation);
  AddToolButtons();
  AddPenControls();
  AddSwitches();
  ApplyShowOption();
  connect(&LineTools::Current(), &LineTools::ToolChanged, this, &TLineToolBox::ShowToolInUse);
  hide();
}

TLineToolBox::~TLineToolBox() {
  LineTools& tools = LineTools::Current();
  tools.ReleaseToolButton();
  tools.box_shown = tools.snap = false;
}

void TLineToolBox::ApplyShowOption() {
  folded_ = kToolBoxFolded.IsOn();
  setFixedHeight(folded_ ? kFoldedBoxHeight : kOpenBoxHeight);
  client_->setGeometry(Rect(rect()).Adjusted(kBoxBorder, kBoxCaptionHeight + 2, -kBoxBorder, -2));
  update();
}

void TLineToolBox::SetPlanetTableDown(bool down) {
  buttons_[LineTool::kPlanetTable]->setChecked(down);
}

void TLineToolBox::ShowNewLineColor() { color_->SetColor(NewLineColor()); }

void TLineToolBox::AddToolButtons() {
  for (int position = 0; const ToolButton& entry : kToolButtons) {
    const auto tool = static_cast<LineTool>(entry.tag);
    auto* button = Named(entry.name, new TSpeedButton([tool](Canvas& canvas, const Rect& rect) {
                           PaintToolGlyph(canvas, rect, tool);
                         }));
    button->setToolTip(entry.hint);
    if (!ActsAtOnce(tool)) {
      button->SetGroupIndex(tool == LineTool::kPlanetTable ? kPlanetGroup : kToolGroup);
    }
    connect(button, &TSpeedButton::clicked, this, [this, tool] { PressTool(tool); });
    Place(button, ToolCell(position++));
    buttons_[tool] = button;
  }
}

void TLineToolBox::AddPenControls() {
  constexpr int kFirstRow = kToolsHeight + 7, kRowPitch = 24, kLabelLeft = 3, kFieldLeft = 32,
                kFieldWidth = 70;
  color_ = new LineColorPanel(NewLineColor());
  connect(color_, &LineColorPanel::OnPicked, this, [](Color picked) {
    SettingChanges(kNewLineColor.file, kNewLineColor.section)
        .SetString(kNewLineColor.key, FormatGbk("%06x", ToInt(picked)))
        .SaveOrTell();
  });
  TXPComboBox* width = MakePenWidthList("ComboBox_Width", kNewLineWidth.Get());
  connect(width, &TXPComboBox::OnChange, this,
          [width] { kNewLineWidth.SetOrTell(width->currentIndex() + 1); });
  TXPComboBox* style = MakePenStyleList("ComboBox_Style", NewLineStyle());
  connect(style, &TXPComboBox::OnChange, this,
          [style] { kNewLineStyle.SetOrTell(style->currentIndex()); });
  LineTools::Current().snap = kLineSnap.IsOn();
  TXPCheckBox* snap = MakeCheckBox("XPCheckBox1", u"自动吸附", LineTools::Current().snap);
  connect(snap, &TXPCheckBox::toggled, this, [](bool on) {
    LineTools::Current().snap = on;
    kLineSnap.SetOrTell(on);
  });

  int top = kFirstRow;
  const std::pair<QStringView, QWidget*> rows[] = {
      {u"颜色", color_}, {u"粗细", width}, {u"线型", style}};
  for (const auto& [caption, field] : rows) {
    Place(MakeLabel(caption), {kLabelLeft, top, kFieldLeft - kLabelLeft, kFieldHeight});
    Place(field, {kFieldLeft, top, kFieldWidth, kFieldHeight});
    top += kRowPitch;
  }
  Place(snap, {QPoint(kLabelLeft, top + 1), snap->sizeHint()});
}

void TLineToolBox::AddSwitches() {
  auto* fold =
      Named("OwnerDrawPanel_Show", new TSpeedButton([this](Canvas& canvas, const Rect& rect) {
              PaintFoldGlyph(canvas, rect, folded_);
            }));
  connect(fold, &TSpeedButton::clicked, this, [this] {
    const QPointer alive(this);
    kToolBoxFolded.SetOrTell(!folded_);
    if (alive) ApplyShowOption();
  });
  Place(fold, ToolCell(kFoldPosition));

  auto* close = Named("Close", new TSpeedButton(PaintCloseGlyph, this));
  close->setGeometry(kWidth - kBoxCaptionHeight - 1, 0, kBoxCaptionHeight, kBoxCaptionHeight);
  connect(close, &TSpeedButton::clicked, this, &TLineToolBox::OnClose);
}

void TLineToolBox::Place(QWidget* control, const QRect& in_client) {
  control->setParent(client_);
  control->setGeometry(in_client);
  control->setFocusPolicy(Qt::NoFocus);
}

void TLineToolBox::PressTool(LineTool tool) {
  const bool down = buttons_[tool]->isChecked();
  if (tool == LineTool::kPlanetTable) return Q_EMIT OnPlanetTable(down);
  LineTools::Current().SetTool(down ? tool : LineTool::kNone);
  if (ActsAtOnce(tool)) Q_EMIT OnCommand(tool);
}

void TLineToolBox::ShowToolInUse() {
  for (const auto& [tool, button] : buttons_) {
    if (tool != LineTool::kPlanetTable) button->setChecked(tool == LineTools::Current().tool());
  }
}

void TLineToolBox::paintEvent(QPaintEvent*) {
  constexpr int kCaptionIndent = 7;
  Canvas canvas(this);
  canvas.Box(rect(), BackColor(), kBoxCaptionColor);
  const Rect caption(0, 0, kWidth, kBoxCaptionHeight);
  canvas.Fill(caption, kBoxCaptionColor);
  canvas.Text(caption.Inset(kCaptionIndent, 0), windowTitle(), Color::kWhite, kTextVCenter);
  const int rule = kFoldedBoxHeight - 1;
  if (!folded_) canvas.Line(kBoxBorder, rule, kWidth - kBoxBorder, rule, Color::kSilver);
}

void TLineToolBox::mousePressEvent(QMouseEvent* event) {
  if (event->button() == Qt::LeftButton && event->pos().y() < kBoxCaptionHeight) {
    grip_ = event->pos();
  }
}

// Its caption stays within reach.
void TLineToolBox::mouseMoveEvent(QMouseEvent* event) {
  if (!grip_) return;
  const QPoint corner = mapToParent(event->pos()) - *grip_;
  const QSize room = parentWidget()->size() - QSize(kWidth, kBoxCaptionHeight);
  move(std::max(std::min(corner.x(), room.width()), 0),
       std::max(std::min(corner.y(), room.height()), 0));
}

}  // namespace vexa
