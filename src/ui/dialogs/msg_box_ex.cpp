#include "ui/dialogs/msg_box_ex.h"

#include <map>

#include "core/xml_parser.h"

namespace vexa {
namespace {

using ButtonsByKey = std::map<QString, PromptButtons>;

ButtonsByKey& BoxButtons() {
  static ButtonsByKey buttons;
  return buttons;
}

class BoxFileParser : public CommonParser {
 public:
  void OnStartElement(std::string_view name, const XmlAttributes& attributes,
                      XmlPosition position) override {
    CommonParser::OnStartElement(name, attributes, position);
    if (name != "Box") return;
    const QString key = GetAttribute(attributes, "key").ToQString();
    const Gbk choice = GetAttribute(attributes, "buttons");
    if (choice == "Ok") buttons[key] = PromptButtons::kOk;
    if (choice == "YesNoCancel") buttons[key] = PromptButtons::kYesNoCancel;
  }

  ButtonsByKey buttons;
};

MsgBoxExAnswer BoxAnswerOf(Answer answer) {
  switch (answer) {
    case Answer::kOk:
      return kBoxOk;
    case Answer::kYes:
      return kBoxYes;
    case Answer::kNo:
      return kBoxNo;
    default:
      return kBoxCancel;
  }
}

}  // namespace

void VXMsgBoxEx_Initialize(const Path& file) {
  BoxFileParser parser;
  std::ignore = parser.Parse(file);  // What came before a fault still counts.
  BoxButtons() = std::move(parser.buttons);
}

MsgBoxExAnswer VXMsgBoxEx_MessageBox(const QString& key, const QString& caption,
                                     const QString& text, PromptIcon icon) {
  const auto listed = BoxButtons().find(key);
  const auto buttons = listed == BoxButtons().end() ? PromptButtons::kOkCancel : listed->second;
  return BoxAnswerOf(
      ShowPrompt({.text = text, .caption = caption, .icon = icon, .buttons = buttons}));
}

}  // namespace vexa
