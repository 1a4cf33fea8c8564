// A real proxy program, on a loopback address of its own, with its files in the working folder.
#pragma once

#include <gtest/gtest.h>

#include <QProcess>

#include "net/link/proxy.h"

namespace vexa {

// But for SOCKS4, it wants the password "secret". What it prints goes to proxy.log.
class ProxyProgram {
 public:
  ProxyProgram();
  ~ProxyProgram();

  [[nodiscard]] testing::AssertionResult Start(ProxyKind kind);
  // Points the home's settings at it. No password: do not authenticate.
  void Use(ProxyKind kind, GbkView password = {}) const;

 private:
  QStringList CommandFor(ProxyKind kind) const;

  Gbk host_;
  QProcess process_;
};

}  // namespace vexa
