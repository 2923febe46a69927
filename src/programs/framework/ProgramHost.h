#pragma once

#include <map>

#include "gui/framework/ViewModelBase.h"
#include "persistence/session/SessionManager.h"
#include "programs/framework/ApplicationServices.h"

namespace Kavrel::Orvo {

// What the application can show in the frame: the main menu or a measurement program. Destroyed when another is loaded.
class HostedProgram : public ViewModelBase {
  Q_OBJECT

 public:
  // Called once, before the program is shown, for what all programs of a kind have in common.
  virtual void Prepare() {}
  // Called once, when the program is shown.
  virtual void Start() = 0;
  // Called once, to end the work on the open measurement while everything that the program uses still exists.
  virtual void Exit() {}
};

// Makes the programs, one at a time, and shows them in the frame.
class ProgramHost : public IProgramHost {
 public:
  using Factory = std::function<std::unique_ptr<HostedProgram>(ApplicationServices const&)>;

  void Add(ProgramType type, Factory factory) { m_Factories[type] = std::move(factory); }
  template <std::derived_from<HostedProgram> Program>
  void Add(ProgramType type) {
    Add(type, [](ApplicationServices const& services) { return std::make_unique<Program>(services); });
  }
  bool IsAvailable(ProgramType type) const { return m_Factories.contains(type); }

  // The services refer to this host, so they are set after its construction and before the first program.
  void SetServices(ApplicationServices const& services) { m_Services.emplace(services); }

  // If a program can't be shown, the error is logged, and the user gets a message and the main menu.
  void LoadProgram(ProgramType type) override;
  void ExitProgram() override;
  // Takes the running program off the screen and destroys it. The application does so before its services end.
  void Close();
  HostedProgram* Running() const { return m_Running.get(); }
  // Alerts from devices stay open; the program's questions are closed, because their answers need the program.
  void ClosePopups() const;

 private:
  void Show(ProgramType type);
  void ClearFrame();

  std::map<ProgramType, Factory> m_Factories;
  std::optional<ApplicationServices> m_Services;
  std::unique_ptr<HostedProgram> m_Running;
  bool m_HasExited = false;
};

}  // namespace Kavrel::Orvo
