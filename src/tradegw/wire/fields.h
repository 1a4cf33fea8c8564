// The fields of a body: texts with "|" between them, and the values that they stand for.
#pragma once

#include <algorithm>
#include <charconv>
#include <limits>
#include <optional>

#include "tradegw/wire/layouts.h"

namespace vexa::gateway {

class FieldWriter {
 public:
  enum class Secrets { kKept, kMasked };

  FieldWriter(char letter, Secrets secrets) : body_(1, letter), secrets_(secrets) {}

  void operator()(const auto&... values) { (Put(values), ...); }

  Gbk body() const { return Gbk::FromBytes(body_); }
  bool met_secret() const { return met_secret_; }

 private:
  void Put(GbkView text);
  void Put(double amount);
  void Put(char code) { Put(GbkView::FromBytes({&code, 1})); }
  void Put(std::integral auto number) { (body_ += '|') += std::to_string(number); }
  template <typename Code>
    requires std::is_enum_v<Code>
  void Put(Code code) {
    Put(CodeOf(code));
  }
  template <typename T>
  void Put(Secret<T> secret) {
    met_secret_ = true;
    Put(secrets_ == Secrets::kMasked ? GbkView("***") : GbkView(secret.value));
  }
  template <typename T>
  void Put(Prose<T> prose) {
    Put(prose.value.view());
  }
  template <typename T>
  void Put(Lots<T> lots) {
    Put(lots.value);
  }
  template <typename T>
  void Put(LotLimit<T> limit) {
    Put(limit.value);
  }
  template <typename T>
  void Put(Later<T> later) {
    Put(later.value);
  }

  std::string body_;
  Secrets secrets_;
  bool met_secret_ = false;
};

// Fields beyond those that are asked for are ignored.
class FieldReader {
 public:
  explicit FieldReader(GbkView body) : rest_(body.bytes()) {}

  void operator()(auto&&... values) { ok_ = ok_ && (Get(values) && ...); }

  // Whether every field so far was there, and kept its rules.
  bool ok() const { return ok_; }
  bool AtEnd() const { return !rest_; }

 private:
  std::optional<std::string_view> NextField();

  bool Get(Gbk& text);
  bool Get(double& amount);
  bool Get(char& code);
  bool Get(bool& flag);
  bool Get(std::integral auto& number) {
    const auto field = NextField();
    if (!field) return false;
    const char* end = field->data() + field->size();
    const auto [stop, error] = std::from_chars(field->data(), end, number);
    return error == std::errc() && stop == end;
  }
  template <size_t N>
  bool Get(FixedGbk<N>& id) {
    Gbk text;
    if (!Get(text)) return false;
    id = text.view();
    return id.view() == text.view();
  }
  template <typename Code>
    requires std::is_enum_v<Code>
  bool Get(Code& code) {
    auto value = CodeOf(code);
    if (!Get(value)) return false;
    code = Code{value};
    return true;
  }
  template <typename T>
  bool Get(Secret<T> secret) {
    return Get(secret.value);
  }
  template <typename T>
  bool Get(Prose<T> prose) {
    Gbk text;
    if (!Get(text)) return false;
    prose.value = text.view();
    return true;
  }
  template <typename T>
  bool Get(Lots<T> lots) {
    return Get(lots.value) && lots.value >= 0;
  }
  template <typename T>
  bool Get(LotLimit<T> limit) {
    uint64_t lots = 0;
    if (!Get(lots)) return false;
    limit.value = static_cast<T>(std::min<uint64_t>(lots, std::numeric_limits<T>::max()));
    return true;
  }
  template <typename T>
  bool Get(Later<T> later) {
    return AtEnd() || Get(later.value);
  }

  std::optional<std::string_view> rest_;
  bool ok_ = true;
};

}  // namespace vexa::gateway
