#pragma once

#include <QString>
#include <functional>
#include <vector>

// Minimises a function of several parameters without derivatives, by the downhill simplex method.
namespace Kavrel::Orvo::NelderMeadSimplex {

// A point of the simplex.
class Vector {
 public:
  explicit Vector(int dimensions) : m_Components(dimensions) {}
  explicit Vector(std::vector<double> components) : m_Components(std::move(components)) {}

  double& Item(int index) { return m_Components.at(index); }
  double Item(int index) const { return m_Components.at(index); }
  std::vector<double> const& Components() const { return m_Components; }
  int NDimensions() const { return static_cast<int>(m_Components.size()); }

  Vector Add(Vector const& other) const;
  Vector Subtract(Vector const& other) const;
  Vector Multiply(double factor) const;
  double DotProduct(Vector const& other) const;
  QString ToString() const;

 private:
  std::vector<double> m_Components;
};

using ObjectiveFunctionDelegate = std::function<double(std::vector<double> const&)>;

// A parameter to fit: where it starts and how far the first step goes.
struct SimplexConstant {
  double Value;
  double InitialPerturbation;
};

enum class TerminationReason { MaxFunctionEvaluations, Converged, Unspecified };

struct RegressionResult {
  NelderMeadSimplex::TerminationReason TerminationReason;
  std::vector<double> Constants;
  double ErrorValue;
  int EvaluationCount;
};

class NelderMead {
 public:
  // Needs at least one constant.
  static RegressionResult Regress(std::vector<SimplexConstant> const& simplexConstants, double convergenceTolerance,
                                  int maxEvaluations, ObjectiveFunctionDelegate const& objectiveFunction);
};

}  // namespace Kavrel::Orvo::NelderMeadSimplex
