/*
 * Chooses the buttons of a confirmation by its key and turns the answer into the numbers of
 * MsgBoxExAnswer. VXMsgBoxEx_Initialize() fills one shared set of keys from a file, and
 * VXMsgBoxEx_MessageBox() looks the key up there unless the box is an information. Before the
 * first fill the set is empty, so such boxes get OK and Cancel.
 */
#include "ui/dialogs/msg_box_ex.h"

#include <set>

#include "core/xml_parser.h"

namespace vexa {
namespace {

std::set<QString>& KeysWithThreeButtons() {
  static std::set<QString> keys;
  return keys;
}

class BoxFileParser : public CommonParser {
 public:
  void OnStartElement(std::string_view name, const XmlAttributes& attributes,
                      XmlPosition position) override {
    CommonParser::OnStartElement(name, attributes, position);
    if (name == "Box" && GetAttribute(attributes, "buttons") == "YesNoCancel") {
      keys.insert(GetAttribute(attributes, "key").ToQString());
    }
  }

  std::set<QString> keys;
};

PromptButtons ButtonsOf(const QString& key, PromptIcon icon) {
  if (icon == PromptIcon::kInformation) return PromptButtons::kOk;
  return KeysWithThreeButtons().contains(key) ? PromptButtons::kYesNoCancel
                                              : PromptButtons::kOkCancel;
}

MsgBoxExAnswer BoxAnswerOf(Answer answer) {
  switch (answer) {
    case Answer::kOk:
      return kBoxOk;
    case Answer::kYes:
      return kBoxYes;
    case Answer::kNo:
      return kBoxNo;
    // Whatever else ShowPrompt() may return lands here too, so an unclear answer does not count as
    // consent.
    default:
      return kBoxCancel;
  }
}

}  // namespace

void VXMsgBoxEx_Initialize(const Path& file) {
  BoxFileParser parser;
  std::ignore = parser.Parse(file);  // What came before a fault still counts.
  // Replaces the old set, so the keys of an earlier file are forgotten.
  KeysWithThreeButtons() = std::move(parser.keys);
}

MsgBoxExAnswer VXMsgBoxEx_MessageBox(const QString& key, const QString& caption,
                                     const QString& text, PromptIcon icon) {
  return BoxAnswerOf(ShowPrompt(
      {.text = text, .caption = caption, .icon = icon, .buttons = ButtonsOf(key, icon)}));
}

}  // namespace vexa
