#include "tradegw/wire/codec.h"

#include "tradegw/wire/fields.h"

namespace vexa::gateway {
namespace {

using Secrets = FieldWriter::Secrets;

template <typename Variant>
void WriteNamed(FieldWriter& fields, const Variant& variant) {
  std::visit(
      [&]<typename T>(const T& record) {
        if constexpr (HasLayout<T>) {
          fields(GbkView::FromBytes(Layout<T>::kName));
          Layout<T>::Walk(record, fields);
        } else if constexpr (!std::is_same_v<T, std::monostate>) {
          fields(GbkView("?"));
        }
      },
      variant);
}

FieldWriter Written(const Packet& packet, Secrets secrets) {
  constexpr std::string_view kLetters = "HRAP";  // In the order of Packet.
  FieldWriter fields(kLetters[packet.index()], secrets);
  if (const auto* request = std::get_if<Request>(&packet)) {
    fields(request->id);
    WriteNamed(fields, request->operation);
  } else if (const auto* answer = std::get_if<Answer>(&packet)) {
    fields(answer->id, answer->status);
    WriteNamed(fields, answer->item);
  } else if (const auto* push = std::get_if<Push>(&packet)) {
    fields(push->number);
    WriteNamed(fields, push->item);
  }
  return fields;
}

template <typename T, typename Variant>
bool ReadIfNamed(GbkView name, FieldReader& fields, Variant& variant) {
  if constexpr (HasLayout<T>) {
    if (name.bytes() == Layout<T>::kName) {
      Layout<T>::Walk(variant.template emplace<T>(), fields);
      return true;
    }
  }
  return false;
}

template <typename... Ts>
void ReadNamed(FieldReader& fields, std::variant<Ts...>& variant) {
  Gbk name;
  fields(name);
  if (!(ReadIfNamed<Ts>(name, fields, variant) || ...)) variant = Unknown{};
  if (!fields.ok()) variant = Unreadable{};
}

std::optional<Packet> ReadRequest(FieldReader& fields) {
  Request request;
  fields(request.id);
  if (!fields.ok()) return std::nullopt;
  ReadNamed(fields, request.operation);
  return request;
}

std::optional<Packet> ReadAnswer(FieldReader& fields) {
  Answer answer;
  fields(answer.id, answer.status);
  if (!fields.ok() || answer.status > Status::kMore) return std::nullopt;
  if (!fields.AtEnd()) ReadNamed(fields, answer.item);
  return answer;
}

std::optional<Packet> ReadPush(FieldReader& fields) {
  Push push;
  fields(push.number);
  if (!fields.ok()) return std::nullopt;
  ReadNamed(fields, push.item);
  return push;
}

}  // namespace

Gbk Encode(const Packet& packet) { return Written(packet, Secrets::kKept).body(); }
Gbk EncodeForLog(const Packet& packet) { return Written(packet, Secrets::kMasked).body(); }
bool HoldsSecret(const Packet& packet) { return Written(packet, Secrets::kMasked).met_secret(); }

std::optional<Packet> Decode(GbkView body) {
  FieldReader fields(body);
  char letter = 0;
  fields(letter);
  switch (letter) {
    case 'H':
      return Heartbeat{};
    case 'R':
      return ReadRequest(fields);
    case 'A':
      return ReadAnswer(fields);
    case 'P':
      return ReadPush(fields);
    default:
      return std::nullopt;
  }
}

}  // namespace vexa::gateway
