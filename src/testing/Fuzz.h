#pragma once

#include <gtest/gtest.h>

#include <QByteArray>
#include <QFile>
#include <map>
#include <string>

#include "testing/TestData.h"

namespace Kavrel::Orvo {

// Readers of outside input by name. Whatever bytes they get, they must neither crash nor hang.
using FuzzTarget = void (*)(QByteArrayView bytes);
inline std::map<std::string, FuzzTarget>& FuzzTargets() {
  static std::map<std::string, FuzzTarget> targets;
  return targets;
}

// FUZZ(Name) { reads `bytes` } gives the reader what the fuzzer has found so far, one input in each line of
// tests/data/fuzz/Name.txt. `tools/fuzz <module> <Name>` looks for more.
#define FUZZ(Name)                                                                \
  static void Name(QByteArrayView bytes);                                         \
  static bool const Is##Name##Known = FuzzTargets().emplace(#Name, &Name).second; \
  TEST(Fuzz, Name) {                                                              \
    ASSERT_TRUE(Is##Name##Known);                                                 \
    QFile corpus(TestData("fuzz/" #Name ".txt"));                                 \
    ASSERT_TRUE(corpus.open(QFile::ReadOnly));                                    \
    while (!corpus.atEnd()) (Name)(QByteArray::fromHex(corpus.readLine()));       \
  }                                                                               \
  static void Name([[maybe_unused]] QByteArrayView bytes)

}  // namespace Kavrel::Orvo
