#pragma once

#include "programs/indexing/laser/LaserAxis.h"

namespace Kavrel::Orvo::Indexing {

// A group of writes to the axes of a laser, and whether it has accepted them. Failures are logged.
class LaserWrites {
 public:
  static constexpr char const* MODULE = "LaserIndexing";
  static constexpr double AnswerTimeLimit = 10;  // s

  // Starts a new group: late answers to earlier writes no longer count. The callback may outlive this object.
  void Begin(std::function<void()> onAllAccepted = {});
  void SetOffsets(IDevice& laser, SpiritLevelDirection direction, AxisValues const& offsets);
  // The laser stores the offsets of the axis, with the date.
  void StoreCalibration(IDevice& laser, SpiritLevelDirection direction);

  bool IsPending() const { return m_Answers->Pending > 0; }
  bool IsRefused() const { return m_Answers->IsRefused; }

 private:
  // Shared with the callbacks of the writes.
  struct Answers {
    int Pending = 0;
    bool IsRefused = false;
    std::function<void()> OnAllAccepted;
  };

  void Expect(ActionPropertyResult result, QString const& attempt);

  std::shared_ptr<Answers> m_Answers = std::make_shared<Answers>();
};

}  // namespace Kavrel::Orvo::Indexing
