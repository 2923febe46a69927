#pragma once

// The keys of the geometry program's application configuration: a map in its stored part, from key to enabled flag.
namespace Kavrel::Orvo::ConfigurationKeys {

inline constexpr char const* ReferenceModes = "ReferenceModes";
inline constexpr char const* NumberOfPoints = "NumberOfPoints";
inline constexpr char const* FoundationType = "FoundationType";
inline constexpr char const* ReportLayout = "ReportLayout";

}  // namespace Kavrel::Orvo::ConfigurationKeys
