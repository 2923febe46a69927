#include "programs/menu/MenuDatabase.h"

#include "platform/EnumName.h"

namespace Kavrel::Orvo::Menu::MenuDatabase {

static MenuEntry Program(char const* key, char const* icon, ProgramType program, char const* path) {
  return {key, EnumName(program), icon, MenuVerb::StartProgram, program, path};
}

std::vector<MenuEntry> const& MainMenu() {
  using enum ProgramType;
  static std::vector<MenuEntry> const table{
      {.Key = "Group.Shaft",
       .TranslationKey = "MainMenu_Shaft_Group",
       .Icon = "Icon.Program.Horizontal",
       .GuiManagerPath = "shaftgroup",
       .Items = {Program("Program.HorizontalShaft", "Icon.Program.Horizontal", Shaft, "horizontal"),
                 Program("Program.VerticalShaft", "Icon.Program.Vertical", Vertical, "vertical"),
                 Program("Program.MachineTrain", "Icon.Program.Machinetrain", Train, "train"),
                 Program("Program.DetachedCardan", "Icon.Program.Cardan", DetachedCardan, "detachedcardan")}},
      Program("Program.Flatness", "Icon.Program.BasicFlatness", BasicFlatness, "basicflatness"),
      {.Key = "Group.Straightness",
       .TranslationKey = "MainMenu_Straightness_Group",
       .Icon = "Icon.Group.Straightness",
       .GuiManagerPath = "straightnessgroup",
       .Items = {Program("Program.Straightness", "Icon.Program.Straightness", Straightness, "straightness"),
                 Program("Program.BoreCenter", "Icon.Program.BoreCenter", BoreCenter, "borecenter")}},
      Program("Program.Values", "Icon.Program.Values", Values, "values"),
      Program("Program.Tremora", "Icon.Program.Tremora", Tremora, "tremora"),
      Program("Program.Twist", "Icon.Program.Twist", Twist, "twist"),
      Program("Program.Pulvo", "Icon.Program.Belt", Pulvo, "pulvo"),
      Program("Program.Vibrometer", "Icon.Program.Vib", Vib, "vib"),
      {.Key = "Utilities.Camera", .Icon = "Icon.Camera", .Verb = MenuVerb::Camera, .GuiManagerPath = "camera"},
      {.Key = "Utilities.IRCamera",
       .Icon = "Icon.Camera.Ir",
       .Verb = MenuVerb::Camera,
       .GuiManagerPath = "ircamera",
       .IsOffered = false},
      {.Key = "Utilities.QR",
       .TranslationKey = "MainMenu_Scan",
       .Icon = "Icon.QR",
       .Verb = MenuVerb::ScanQR,
       .GuiManagerPath = "scan"},
      {.Key = "Utilities.Help", .Icon = "Icon.Help", .Verb = MenuVerb::Help, .GuiManagerPath = "help"},
      {.Key = "Utilities.FileManager",
       .TranslationKey = "MainMenu_FileManager",
       .Icon = "Icon.FileManager",
       .Verb = MenuVerb::FileManager,
       .GuiManagerPath = "filemanager"},
      {.Key = "Utilities.Cirrane",
       .Icon = "Icon.Kavrel.Cirrane",
       .Verb = MenuVerb::CirranePromotion,
       .GuiManagerPath = "cirranepromotion",
       .Background = "#6A6C61"},
      {.Key = "Utilities.Settings", .Icon = "Icon.Settings", .Verb = MenuVerb::Settings, .GuiManagerPath = "settings"}};
  return table;
}

MenuEntry const& ServiceMenu() {
  static MenuEntry const entry{.Key = "Utilities.ServiceMenu",
                               .TranslationKey = "Service",
                               .Verb = MenuVerb::StartProgram,
                               .Program = ProgramType::Service,
                               .GuiManagerPath = "servicemenu",
                               .IsSmall = true};
  return entry;
}

}  // namespace Kavrel::Orvo::Menu::MenuDatabase
