#pragma once

#include "foundation/types/Enumerations.h"
#include "gui/framework/ObjectListModel.h"
#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo::Menu {

// What a tile does.
enum class MenuVerb { None, StartProgram, OpenFile, Camera, ScanQR, Help, FileManager, CirranePromotion, Settings };

// A tile as the MenuDatabase defines it.
struct MenuEntry {
  QString Key{};             // for the log
  QString TranslationKey{};  // of the name; empty: only the icon is shown
  QString Icon{};
  MenuVerb Verb = MenuVerb::None;
  ProgramType Program = ProgramType::MainMenu;  // for StartProgram
  QString GuiManagerPath{};                     // the part of its path that names the tile
  std::vector<MenuEntry> Items{};               // the tiles of a group
  bool IsOffered = true;                        // false: this display unit can't do it, and it is not shown
  QString Background{};                         // a colour of its own; empty: the usual one
  bool IsSmall = false;                         // a program that looks like a tool
  bool HorizontalFill = false;                  // it has a row to itself
  QString FilePath{};                           // for OpenFile: a measurement, a PDF document or a picture
};

// A tile of the menu.
class MenuItem : public VM {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(QString TranslationKey READ TranslationKey CONSTANT)
  Q_PROPERTY(QString Icon READ Icon CONSTANT)
  Q_PROPERTY(QString Background READ Background CONSTANT)
  Q_PROPERTY(QString GuiManagerPath READ GuiManagerPath CONSTANT)
  Q_PROPERTY(bool IsLarge READ IsLarge CONSTANT)
  Q_PROPERTY(bool HorizontalFill READ HorizontalFill CONSTANT)
  Q_PROPERTY(bool IsGroup READ IsGroup CONSTANT)
  Q_PROPERTY(bool IsOffered READ IsOffered CONSTANT)

 public:
  explicit MenuItem(MenuEntry entry) : Entry(std::move(entry)) {}

  MenuEntry const Entry;

  QString TranslationKey() const { return Entry.TranslationKey; }
  QString Icon() const { return Entry.Icon; }
  QString Background() const { return Entry.Background; }
  QString GuiManagerPath() const { return Entry.GuiManagerPath; }
  bool IsGroup() const { return !Entry.Items.empty(); }
  bool IsLarge() const { return IsGroup() || (Entry.Verb == MenuVerb::StartProgram && !Entry.IsSmall); }
  bool HorizontalFill() const { return Entry.HorizontalFill; }
  bool IsOffered() const { return Entry.IsOffered; }
};

}  // namespace Kavrel::Orvo::Menu
