/*
 * Turns a bundle's package list into an installation order and compares single packages with what
 * the host has installed. The list becomes a graph whose edges are indices into one vector of
 * nodes. A depth-first walk from the roots lists a node once its children are listed, and the
 * result is copied into plain packages that carry their direct dependencies. The version methods
 * serve the search for updates as well as the installer's checks.
 */
#include "updates/bundles/GraphPackage.h"

#include <map>
#include <set>

#include "platform/RuntimeDevice.h"

namespace Kavrel::Orvo {
namespace {

struct GraphNode {
  GraphPackage Package;
  std::vector<std::size_t> Children{};
  bool IsRoot = true;
  bool IsVisited = false;
  bool IsFinished = false;
};

// A dependency carries no type, so the start of its id decides: "firmware-x" gives Firmware, and
// an id with neither prefix gives Application.
BundlePackageType TypeOfMissingPackage(QString const& id) {
  if (id.startsWith("hardware")) return BundlePackageType::Hardware;
  return id.startsWith("firmware") ? BundlePackageType::Firmware : BundlePackageType::Application;
}

// The bundle's packages in file order, then the dependencies that it does not contain.
std::vector<GraphNode> BuildPackageDependencyGraph(SoftwareBundle const& bundle) {
  std::vector<GraphNode> nodes;
  std::map<SoftwareBundle::Dependency, std::vector<std::size_t>> lookup;
  for (auto const& package : bundle.Packages) {
    lookup[{package.Id, package.Version}].push_back(nodes.size());
    nodes.push_back({{package.Id, package.Version, package.Type, true, package.Location}});
  }
  for (std::size_t i = 0; i < bundle.Packages.size(); ++i) {
    for (auto const& dependency : bundle.Packages[i].Dependencies) {
      // Id and version must both match: a dependency on 1.0 is not met by a bundled 1.1 and gets a
      // node of its own.
      std::vector<std::size_t>& matches = lookup[dependency];
      if (matches.size() > 1) throw UpdateError("Package " + dependency.Id + " is listed twice");
      if (matches.empty()) {
        // Remembered in the lookup, so that a second package with the same dependency shares this
        // node.
        matches.push_back(nodes.size());
        nodes.push_back({{dependency.Id, dependency.Version, TypeOfMissingPackage(dependency.Id), false}});
      }
      nodes[i].Children.push_back(matches.front());
      nodes[matches.front()].IsRoot = false;
    }
  }
  return nodes;
}

// Depth first, the last child first. Without recursion, since the file decides how long a chain is.
void FinishBranch(std::vector<GraphNode>& nodes, std::size_t root, std::vector<std::size_t>& finished) {
  struct Step {
    std::size_t Node;
    std::size_t ChildrenLeft;
  };
  std::vector<Step> path{{root, nodes[root].Children.size()}};
  while (!path.empty()) {
    Step& step = path.back();
    // The children are finished, so the node itself may follow: for A depending on B and C the
    // order is C, B, A.
    if (step.ChildrenLeft == 0) {
      nodes[step.Node].IsFinished = true;
      finished.push_back(step.Node);
      path.pop_back();
      continue;
    }
    std::size_t const next = nodes[step.Node].Children[--step.ChildrenLeft];
    if (nodes[next].IsFinished) continue;
    // Finished nodes were passed over above, so a visited one is still on the path and would be
    // its own ancestor. The root needs no mark, since nothing depends on it.
    if (std::exchange(nodes[next].IsVisited, true)) throw UpdateError("The packages depend on each other in a cycle");
    // May move the steps in memory, so step must not be used after this.
    path.push_back({next, nodes[next].Children.size()});
  }
}

}  // namespace

std::vector<GraphPackage> GetFlattenedAndCompressedPackages(SoftwareBundle const& bundle) {
  std::vector<GraphNode> nodes = BuildPackageDependencyGraph(bundle);
  std::vector<std::size_t> order;
  for (std::size_t i = nodes.size(); i-- > 0;) {
    if (nodes[i].IsRoot) FinishBranch(nodes, i, order);
  }
  // What no root leads to is part of a cycle.
  if (order.size() < nodes.size()) throw UpdateError("The packages depend on each other in a cycle");

  std::vector<GraphPackage> packages;
  std::set<SoftwareBundle::Dependency> listed;
  for (std::size_t const i : order) {
    // A package listed twice gets this far only if nothing depends on it. Both copies are then
    // roots, and the walk from the back keeps the later one in the file.
    if (!listed.insert({nodes[i].Package.Id, nodes[i].Package.Version}).second) continue;
    GraphPackage& package = packages.emplace_back(nodes[i].Package);
    for (std::size_t const child : nodes[i].Children) package.Dependencies.push_back(nodes[child].Package);
  }
  return packages;
}

QVersionNumber GraphPackage::GetVersion() const {
  if (Type == BundlePackageType::Hardware) throw UpdateError("Package is of unknown type Hardware");
  return Type == BundlePackageType::Firmware ? FirmwareVersion(Version) : DottedVersion(Version);
}

QVersionNumber GraphPackage::GetInstalledVersion(Host const& host) const {
  if (Type == BundlePackageType::Hardware) throw UpdateError("Package is of unknown type Hardware");
  if (Type == BundlePackageType::Firmware) return FirmwareVersion(RuntimeDevice(host).SystemVersion());
  QString const name = host.GetVersionNameForApk(Id);
  return name.isEmpty() ? QVersionNumber(0, 0) : SemVerToVersion(name);
}

bool GraphPackage::IsUpdate(Host const& host, bool isDeveloperMode) const {
  if (Type == BundlePackageType::Hardware) return false;
  // With 1.2 installed, 1.3 is an update, 1.2 is one in developer mode only, and 1.1 is none in
  // either mode.
  int const order = QVersionNumber::compare(GetVersion(), GetInstalledVersion(host));
  return order > 0 || (order == 0 && isDeveloperMode);
}

bool GraphPackage::IsInstalled(Host const& host) const {
  return Type == BundlePackageType::Hardware || GetInstalledVersion(host) >= GetVersion();
}

}  // namespace Kavrel::Orvo
