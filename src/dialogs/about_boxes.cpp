/*
 * Builds two small dialogs that share the same closing row with an OK button. The first takes the
 * distributor's texts from the user settings when it is constructed and shows dashes for the user
 * until ShowUserInfo fills them in. Its coloured title band is not a widget: paintEvent draws it,
 * and the layout leaves a gap at the top for it. The second holds nothing but a separator and the
 * closing row.
 */
#include "dialogs/about_boxes.h"

#include "core/settings/configure_mgr.h"
#include "core/time/date_time_fields.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr QSize kUserInfoSize{325, 184};
constexpr QSize kAboutSize{410, 267};
constexpr int kBandHeight = 54;
constexpr int kBandLineY = 52;
constexpr Color kBandLineColor = Rgb(0xAC, 0xA8, 0x99);
constexpr int kAboutTitleHeight = -17;
constexpr size_t kLongestUserName = 16;

QString Distributor(GbkView key) {
  return ConfigureMgr::GetInstance()
      .GetString(ConfigFile::kUserSetting, "UserInfo", key)
      .ToQString();
}

// Disabled so that the dash looks greyed; ShowUserInfo enables the label once it has a real value.
QLabel* MakeUnknownValue(const char* name) {
  QLabel* label = Named(name, MakeLabel(u"－"));
  label->setEnabled(false);
  return label;
}

QBoxLayout* ClosingRow() { return Row({Stretch(), MakeOkButton("OKButton")}); }

}  // namespace

TAboutBox::TAboutBox(QWidget* owner)
    : Dialog(owner, "AboutBox", u"用户信息"),
      title_(Distributor("name")),
      user_name_(MakeUnknownValue("Label7")),
      expiry_date_(MakeUnknownValue("Label8")) {
  // With these hints the title bar has a caption but no close button, so the OK button is the
  // visible way out.
  setWindowFlags(Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint);
  SetLayout(Column({
                Gap(kBandHeight - kWindowMargin / 2),
                Row({Named("Label3", MakeLabel(Distributor("company"))), Stretch(),
                     Named("Label5", MakeLabel(Distributor("telephone")))}),
                Form({{u"用户名:", user_name_}, {u"到期日:", expiry_date_}}),
                Stretch(),
                Separator(),
                ClosingRow(),
            }),
            kUserInfoSize);
}

void TAboutBox::ShowUserInfo(GbkView user_name, uint32_t expiry_date) {
  user_name_->setText(user_name.Left(kLongestUserName).ToQString());
  const auto date = DateTimeFields::FromYmdHms(expiry_date);
  expiry_date_->setText(Format("%04d年%02d月%02d日", date.year, date.month, date.day));
  user_name_->setEnabled(true);
  expiry_date_->setEnabled(true);
}

void TAboutBox::paintEvent(QPaintEvent*) {
  Canvas canvas(this);
  // The order matters: the line at 52 and the title go over the white fill, which covers rows 0 to
  // 53.
  canvas.Fill({0, 0, width(), kBandHeight}, Color::kWhite);
  canvas.Line(0, kBandLineY, width(), kBandLineY, kBandLineColor);
  canvas.SetFont({u"楷体_GB2312", kAboutTitleHeight, kFontBold});
  canvas.Text({kWindowMargin, 0, width(), kBandLineY}, title_, Color::kBlue, kTextVCenter);
}

Trighrbox::Trighrbox(QWidget* owner) : Dialog(owner, "righrbox", u"关于") {
  SetLayout(Column({Stretch(), Separator(), ClosingRow()}), kAboutSize);
}

}  // namespace vexa
