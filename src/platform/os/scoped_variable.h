// Sets an environment variable for as long as it lives. What the program starts later, such as a
// browser, does not inherit it.
#pragma once

#include <QByteArray>

namespace vexa {

class ScopedVariable {
 public:
  ScopedVariable(const char* name, const QByteArray& value) : name_(name), old_(qgetenv(name)) {
    qputenv(name, value);
  }
  ScopedVariable(const ScopedVariable&) = delete;
  ScopedVariable& operator=(const ScopedVariable&) = delete;
  ~ScopedVariable() { old_.isNull() ? qunsetenv(name_) : qputenv(name_, old_); }

 private:
  const char* name_;
  QByteArray old_;
};

}  // namespace vexa
