// The login window's controls, which lie at fixed places on its picture, and its input.
#include <QKeyEvent>
#include <QLabel>
#include <QScreen>

#include "core/settings/configure_mgr.h"
#include "core/settings/shared_settings.h"
#include "dialogs/settings/proxy_dialog.h"
#include "platform/gui/keys.h"
#include "platform/gui/modal.h"
#include "shell/login/login_art.h"
#include "shell/login/login_window.h"
#include "ui/controls/edits/xp_img_edit.h"
#include "ui/layout/make.h"
#include "ui/window/window_drag.h"
#include "views/modal_scope.h"

namespace vexa {
namespace {

// The places count from the top left corner of the window and must stay inside it: the quit
// button, for one, ends at 681 + 43 = 724 of 730.
constexpr QSize kWindowSize{730, 410};
constexpr QRect kAccountPlace{483, 110, 167, 26};
constexpr QRect kPasswordPlace{483, 150, 167, 26};
constexpr QRect kSavePasswordPlace{490, 195, 160, 15};
constexpr QRect kUpdateCodesPlace{490, 224, 160, 15};
constexpr QRect kLogInPlace{483, 281, 166, 44};
constexpr QRect kNetworkPlace{514, 0, 65, 19};
constexpr QRect kOfflinePlace{580, 0, 65, 19};
constexpr QRect kMinimizePlace{649, 0, 31, 19};
constexpr QRect kQuitPlace{681, 0, 43, 19};
constexpr QRect kStatusPlace{49, 372, 670, 15};

constexpr QPoint kFieldTextStart{27, 6};
constexpr int kFieldFontHeight = -13;
// Holds for the account and the password alike, as MakeField makes both.
constexpr int kMaxFieldLength = 11;

constexpr Color kFieldText = Rgb(58, 110, 165);
constexpr Color kWindowFrame = Rgb(38, 102, 138);

// The faces of the second button or field that shares a list.
constexpr int kNetworkFaces = 3;
// Added to the index of a face: the password's plain face is 2 and its keyboard face 3, after the
// account's 0 and 1.
constexpr int kPasswordFaces = 2;

// The settings hold a colour as an integer, so the fallback is cast to int on the way in and the
// result is cast back.
Color LoginColor(GbkView key, Color fallback) {
  return static_cast<Color>(ConfigureMgr::GetInstance().GetInt(ConfigFile::kUserSetting, "Login",
                                                               key, static_cast<int>(fallback)));
}

Color CaptionColor() { return LoginColor("TextColor", Color::kBlack); }

template <typename Control>
Control* Place(Control* control, QWidget* window, const QRect& place) {
  // The parent is set before the geometry, which counts from the parent's corner. From here on the
  // window owns the control. It is returned with its own type, so that calls can be nested.
  control->setParent(window);
  control->setGeometry(place);
  return control;
}

// `first_face` is where the field's pair begins in the shared list. Hover and editing use the same
// second face of the pair.
TXPImgEdit* MakeField(const char* name, const ImageList& faces, int first_face) {
  auto* field = Make<TXPImgEdit>(name);
  field->SetImages(faces);
  field->SetImageNormal(first_face);
  field->SetImageHover(first_face + 1);
  field->SetImageEditting(first_face + 1);
  field->SetClientRectLeft(kFieldTextStart.x());
  field->SetClientRectTop(kFieldTextStart.y());
  field->SetMaxLength(kMaxFieldLength);
  field->setFont(Font(u"Courier", kFieldFontHeight, kFontBold).ToQFont());
  SetTextColor(*field, kFieldText);
  return field;
}

TXPCheckBox* MakeSwitch(const char* name, QStringView caption, const ImageList& faces) {
  // The order is that of the pictures in the list, 0 to 3. A pressed box looks the same as one
  // under the pointer, with or without the tick.
  enum Face { kClear, kClearHot, kTicked, kTickedHot };
  TXPCheckBox* box = MakeCheckBox(name, caption);
  box->SetImages(faces);
  box->SetImageHover(kClearHot);
  box->SetImageDown(kClearHot);
  box->SetImageChecked(kTicked);
  box->SetImageCheckedDisable(kTicked);
  box->SetImageCheckedHover(kTickedHot);
  box->SetImageCheckedDown(kTickedHot);
  SetTextColor(*box, CaptionColor());
  return box;
}

// The caption is part of the picture.
TXPButton* MakePictureButton(const char* name, const QString& meaning, const ImageList& faces,
                             int first_face = 0) {
  auto* button = Make<TXPButton>(name);
  button->setAccessibleName(meaning);
  button->setFocusPolicy(Qt::TabFocus);  // A click leaves the keyboard with the fields.
  button->SetImages(faces);
  // With `first_face` 3 the button uses 3 when plain, 4 under the pointer and 5 when pressed.
  // Disabled it keeps the plain face, so the picture does not change when a login starts.
  button->SetImageNormal(first_face);
  button->SetImageDisable(first_face);
  button->SetImageHover(first_face + 1);
  button->SetImageDown(first_face + 2);
  return button;
}

}  // namespace

void TClientRight::BuildFace() {
  Named("ClientRight", this);
  setWindowTitle("连接至服务器");
  setFixedSize(kWindowSize);
  // Needs the fixed size set above, since rect() gives half the window's extent. On a free area of
  // 1920 by 1040 at the origin the centres are (959, 519) and (364, 204), which puts the corner at
  // (595, 315).
  move(screen()->availableGeometry().center() - rect().center());
  SetBackground(*this, Color::kWhite);

  const LoginArt art = LoginArt::LoadSkinImages();
  // Kept beyond this call because paintEvent draws it each time.
  background_ = art.background;
  AddFields(art);
  AddSwitches(art);
  AddButtons(art);
  AddStatusLine();
}

void TClientRight::AddFields(const LoginArt& art) {
  account_ = Place(MakeField("Edit1", art.fields, 0), this, kAccountPlace);
  password_ = Place(MakeField("Edit2", art.fields, kPasswordFaces), this, kPasswordPlace);
  password_->SetPasswordChar(u'*');
  // Typing behind the stand-in for a stored password would make the stars part of the new one.
  connect(password_, &TXPEdit::OnClick, password_, &QLineEdit::selectAll);
}

void TClientRight::AddSwitches(const LoginArt& art) {
  save_password_ = MakeSwitch("CheckBox1", u"保存账号及密码", art.check_box);
  TXPCheckBox* update_codes = MakeSwitch("CheckBox4", u"更新市场代码", art.check_box);
  update_codes->setChecked(setting::kUpdateCodes.Get() == 1);
  // Connected after setChecked, so that restoring the box does not write the setting back. A click
  // is stored at once, whether or not a login follows, unlike the box above, which is read in
  // LogIn.
  connect(update_codes, &QCheckBox::toggled, this,
          [](bool wanted) { setting::kUpdateCodes.SetOrTell(wanted); });
  idle_only_.push_back(Place(save_password_, this, kSavePasswordPlace));
  idle_only_.push_back(Place(update_codes, this, kUpdateCodesPlace));
}

void TClientRight::AddButtons(const LoginArt& art) {
  // `action` may be a method of the window or a lambda, as connect takes both. The window is the
  // receiver, so the connection ends with it.
  const auto add = [this](TXPButton* button, const QRect& place, auto action) {
    connect(button, &TXPButton::clicked, this, action);
    return Place(button, this, place);
  };
  // What goes into idle_only_ is disabled while a login runs. Offline browsing counts as a cancel
  // when reconnecting, which keeps kOffline out of the results of a reconnect.
  idle_only_.insert(
      idle_only_.end(),
      {add(MakePictureButton("XPButton1", "登录", art.log_in), kLogInPlace, &TClientRight::LogIn),
       add(MakePictureButton("XPButton3", "网络设置", art.links, kNetworkFaces), kNetworkPlace,
           &TClientRight::EditNetworkSettings),
       add(MakePictureButton("XPButton2", "脱机浏览", art.links), kOfflinePlace,
           [this] { Finish(reconnect_ ? LoginResult::kCancelled : LoginResult::kOffline); }),
       add(MakePictureButton("XPButton4", "最小化", art.minimize), kMinimizePlace, [this] {
         if (!reconnect_) showMinimized();
       })});
  // Not put into idle_only_, so it also works during a login; Finish then reaches done(), which
  // aborts the thread.
  add(MakePictureButton("XPButton5", "退出", art.quit), kQuitPlace,
      [this] { Finish(LoginResult::kCancelled); });
}

void TClientRight::AddStatusLine() {
  status_line_ = Place(Named("Label6", MakeLabel({}, CaptionColor())), this, kStatusPlace);
  // ShowStatus fits the label to its text with adjustSize, and this limit keeps a long text from
  // growing past its place.
  status_line_->setMaximumSize(kStatusPlace.size());
  SetBackground(*status_line_, LoginColor("BgColor", Color::kWhite));
}

void TClientRight::EditNetworkSettings() {
  const ModalScope modal;
  RunModal(new TSvrMgrDlg(this));
}

void TClientRight::paintEvent(QPaintEvent*) {
  Canvas canvas(this);
  canvas.Image({}, background_);
  // Drawn after the picture, which would otherwise cover it.
  canvas.Frame(rect(), kWindowFrame);
}

// Esc is not passed on: a stray key must not end the program.
void TClientRight::keyPressEvent(QKeyEvent* event) {
  // Return goes from the account to the password, and from the password it logs in. The test of
  // idle_ is needed because the fields keep the focus during a login, when a second one must not
  // start.
  if (ToVirtualKey(*event) != VirtualKey::kReturn) return;
  if (focusWidget() == account_) {
    password_->setFocus();
  } else if (focusWidget() == password_ && idle_) {
    LogIn();
  }
}

void TClientRight::mousePressEvent(QMouseEvent* event) {
  // The window has no title bar, so a press that no control takes drags it as a caption would. The
  // positions are global, because the window moves under the pointer during the drag.
  drag_->Begin(*this, HitZone::kCaption, event->globalPosition().toPoint());
}

void TClientRight::mouseMoveEvent(QMouseEvent* event) {
  drag_->MoveTo(event->globalPosition().toPoint());
}

void TClientRight::mouseReleaseEvent(QMouseEvent*) { drag_->End(); }

}  // namespace vexa
