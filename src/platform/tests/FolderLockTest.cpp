/*
 * Takes a folder's lock with one object and tries it with temporary others, which are refused
 * until reset() destroys the first.
 */
#include "platform/FolderLock.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>
#include <optional>

namespace Kavrel::Orvo {

TEST(FolderLock, RefusesASecondOwnerUntilTheFirstHasEnded) {
  QTemporaryDir const folder;
  std::optional<FolderLock> first(folder.path());
  EXPECT_FALSE(first->IsTakenByAnother());
  EXPECT_TRUE(FolderLock(folder.path()).IsTakenByAnother());
  first.reset();
  EXPECT_FALSE(FolderLock(folder.path()).IsTakenByAnother());
}

}  // namespace Kavrel::Orvo
