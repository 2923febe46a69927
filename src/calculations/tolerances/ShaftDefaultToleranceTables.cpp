/*
 * Builds the built-in shaft tolerance tables on first use and hands out the same list on every
 * call. The source lists hold one row per speed range, with offset and angle limits that never
 * ascend; NaN stands for no limit. AddBands converts the speeds to revolutions per second, the
 * unit of the manager's criterion, and fills a table that has already been given its grade texts.
 * The lists are namespace-level objects initialized at program start, so the tables must not be
 * requested from static initializers of other source files.
 */
#include "calculations/tolerances/ShaftDefaultToleranceTables.h"

#include <limits>

#include "foundation/types/ColorConstants.h"

namespace Kavrel::Orvo::ShaftDefaultToleranceTables {

namespace {

using Table = ShaftCouplingToleranceTable;

constexpr double Infinity = std::numeric_limits<double>::infinity();

// The limits go loosest first because ToleranceVector::Grade derives the grade from their
// position: a value below the first i + 1 limits gets at least grade i.
struct Band {
  double Upper;  // revolutions per minute
  char const* Name;
  std::vector<double> Offset;
  std::vector<double> Angle;
};

// The last row is keyed at 5000 but gets an infinite limit in AddBands, in line with its name.
std::vector<Band> const ShortFlexStandard{
    {NAN, "sfs-", {NAN, NAN}, {NAN, NAN}},
    {1000, "sfs-0-1000", {0.09, 0.07}, {0.0009, 0.0007}},
    {2000, "sfs-1000-2000", {0.07, 0.05}, {0.0007, 0.0005}},
    {3000, "sfs-2000-3000", {0.05, 0.03}, {0.0005, 0.0003}},
    {4000, "sfs-3000-4000", {0.03, 0.02}, {0.0003, 0.0002}},
    {5000, "sfs-4000+", {0.01, 0.005}, {0.0001, 0.00005}},
};

// In the row sfa-0-600 an offset of 0.10 is below 0.21 and 0.12 but not below 0.06, so its grade
// is 1.
std::vector<Band> const ShortFlexAnsi{
    {NAN, "sfa-", {NAN, NAN, NAN}, {NAN, NAN, NAN}},
    {601, "sfa-0-600", {0.21, 0.12, 0.06}, {0.0018, 0.0009, 0.0005}},
    {901, "sfa-601-900", {0.19, 0.10, 0.05}, {0.0016, 0.0008, 0.0004}},
    {1201, "sfa-901-1200", {0.18, 0.09, 0.05}, {0.0015, 0.0007, 0.0004}},
    {1801, "sfa-1201-1800", {0.15, 0.08, 0.04}, {0.0013, 0.0007, 0.0004}},
    {3601, "sfa-1801-3600", {0.11, 0.06, 0.03}, {0.0010, 0.0005, 0.0003}},
    {4001, "sfa-3601-4000", {0.11, 0.06, 0.03}, {0.0010, 0.0005, 0.0003}},
    {5001, "sfa-4001-5000", {0.09, 0.05, 0.03}, {0.0009, 0.0004, 0.0002}},
    {6001, "sfa-5001-6000", {0.08, 0.05, 0.03}, {0.0009, 0.0004, 0.0002}},
    {Infinity, "sfa-6001-", {0.06, 0.05, 0.03}, {0.0008, 0.0004, 0.0002}},
};

// The offset limits are NaN in each row, so Grade returns NoTolerance for an offset and only the
// angle is graded.
std::vector<Band> const SpacerShaftStandard{
    {NAN, "sss-", {NAN, NAN}, {NAN, NAN}},
    {601, "sss-0-600", {NAN, NAN}, {0.0017, 0.0009}},
    {901, "sss-601-900", {NAN, NAN}, {0.0015, 0.0008}},
    {1201, "sss-901-1200", {NAN, NAN}, {0.0014, 0.0008}},
    {1801, "sss-1201-1800", {NAN, NAN}, {0.0013, 0.0007}},
    {3601, "sss-1801-3600", {NAN, NAN}, {0.0010, 0.0005}},
    {5001, "sss-3601-5000", {NAN, NAN}, {0.0009, 0.0005}},
    {Infinity, "sss-5001+", {NAN, NAN}, {0.0003, 0.0003}},
};

std::vector<Band> const SpacerShaftAnsi{
    {NAN, "ssa-", {NAN, NAN, NAN}, {NAN, NAN, NAN}},
    {601, "ssa-0-600", {NAN, NAN, NAN}, {0.0036, 0.0017, 0.0009}},
    {901, "ssa-601-900", {NAN, NAN, NAN}, {0.0033, 0.0016, 0.0009}},
    {1201, "ssa-901-1200", {NAN, NAN, NAN}, {0.0030, 0.0015, 0.0008}},
    {1801, "ssa-1201-1800", {NAN, NAN, NAN}, {0.0027, 0.0013, 0.0007}},
    {3601, "ssa-1801-3600", {NAN, NAN, NAN}, {0.0021, 0.0010, 0.0006}},
    {4001, "ssa-3601-4000", {NAN, NAN, NAN}, {0.0020, 0.0010, 0.0005}},
    {5001, "ssa-4001-5000", {NAN, NAN, NAN}, {0.0018, 0.0009, 0.0005}},
    {6001, "ssa-5001-6000", {NAN, NAN, NAN}, {0.0017, 0.0008, 0.0005}},
    {Infinity, "ssa-6001-", {NAN, NAN, NAN}, {0.0016, 0.0008, 0.0004}},
};

// With one angle limit the grade is 0 below 0.001 and -1 from there on. As the table has a single
// row, CanGradeBy accepts it without a known speed.
std::vector<Band> const CardanStandard{{NAN, "sfs-", {NAN}, {0.001}}};

void AddBands(Table& table, std::vector<Band> const& bands) {
  for (Band const& band : bands) {
    // Comparing addresses finds the last row, which works only while band is a reference into the
    // list. A NaN speed there, as in CardanStandard, stays NaN instead of becoming infinite.
    bool const isOpen = &band == &bands.back() && !std::isnan(band.Upper);
    double const limit = isOpen ? Infinity : band.Upper;
    // The key is in revolutions per second, so 3000 gives 50, while the limit in the row stays in
    // revolutions per minute.
    table.Add(band.Upper / 60, {band.Name, {band.Offset}, {band.Angle}, UnitSystem::Metric, limit});
  }
}

std::shared_ptr<Table> Standard(TrainItemType couplingType, std::vector<Band> const& bands) {
  auto const table = std::make_shared<Table>(
      StandardName, UnitSystem::Metric, couplingType, true,
      QStringList{"report_template_acceptable", "report_template_excellent", "report_template_excellent"});
  AddBands(*table, bands);
  return table;
}

std::shared_ptr<Table> Ansi(TrainItemType couplingType, std::vector<Band> const& bands) {
  auto const table = std::make_shared<Table>(
      AnsiName, UnitSystem::Metric, couplingType, true,
      QStringList{"report_template_minimal", "report_template_standard", "report_template_precision"});
  // Three limits allow four grades, -1 to 2, hence one colour more than there are limits.
  table->BackgroundColors = {ColorConstants::WarningBright, ColorConstants::SignalOrange, ColorConstants::SignalYellow,
                             ColorConstants::OkBright};
  table->ForegroundColors = {ColorConstants::BackgroundLight, ColorConstants::BackgroundAccent,
                             ColorConstants::BackgroundAccent, ColorConstants::BackgroundLight};
  AddBands(*table, bands);
  return table;
}

std::shared_ptr<Table> Cardan() {
  auto const table = Standard(TrainItemType::DetachedCardan, CardanStandard);
  // A single limit allows only the grades -1 and 0, so two colours are enough.
  table->BackgroundColors = {ColorConstants::WarningBright, ColorConstants::OkBright};
  table->ForegroundColors = {ColorConstants::BackgroundLight, ColorConstants::BackgroundLight};
  return table;
}

}  // namespace

std::vector<std::shared_ptr<Table const>> const& All() {
  // The order matters: a new manager starts with the first entry, and after a deletion the first
  // one offered for the coupling type is chosen.
  static std::vector<std::shared_ptr<Table const>> const tables{
      Standard(TrainItemType::ShortFlex, ShortFlexStandard), Ansi(TrainItemType::ShortFlex, ShortFlexAnsi),
      Standard(TrainItemType::SpacerShaft, SpacerShaftStandard), Ansi(TrainItemType::SpacerShaft, SpacerShaftAnsi),
      Cardan()};
  return tables;
}

}  // namespace Kavrel::Orvo::ShaftDefaultToleranceTables
