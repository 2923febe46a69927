#pragma once

#include <map>

#include "programs/framework/ApplicationServices.h"

namespace Kavrel::Orvo {

// What the application can show in the frame: the main menu or a measurement program. Destroyed when another is loaded.
class HostedProgram : public ViewModelBase {
  Q_OBJECT

 public:
  // Called once, when the program is shown.
  virtual void Start() = 0;
  // Ends the work on the open measurement, while all that the program uses is still there.
  virtual void Exit() {}
};

// Makes the programs, one at a time, and shows them in the frame.
class ProgramHost : public IProgramHost {
 public:
  using Factory = std::function<std::unique_ptr<HostedProgram>(ApplicationServices const&)>;

  ~ProgramHost() override;

  void Add(ProgramType type, Factory factory) { m_Factories[type] = std::move(factory); }
  bool IsAvailable(ProgramType type) const { return m_Factories.contains(type); }

  // The services need the host themselves, so they come after its construction and before the first program.
  void SetServices(ApplicationServices const& services) { m_Services.emplace(services); }

  void LoadProgram(ProgramType type) override;
  void ExitProgram() override;
  HostedProgram* Running() const { return m_Running.get(); }

 private:
  // Views let go of a program a moment later than they are told.
  struct DeleteLater {
    void operator()(HostedProgram* program) const { program->deleteLater(); }
  };

  std::map<ProgramType, Factory> m_Factories;
  std::optional<ApplicationServices> m_Services;
  std::unique_ptr<HostedProgram, DeleteLater> m_Running;
};

}  // namespace Kavrel::Orvo
