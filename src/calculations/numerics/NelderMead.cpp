#include "calculations/numerics/NelderMead.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <stdexcept>

#include "platform/CompositeFormat.h"

namespace Kavrel::Orvo::NelderMeadSimplex {
namespace {

double const Jitter = 1e-10;

struct ErrorProfile {
  int HighestIndex = 0;
  int NextHighestIndex = 0;
  int LowestIndex = 0;
};

ErrorProfile Rank(std::vector<double> const& values) {
  ErrorProfile profile;
  if (values[0] > values[1])
    profile.NextHighestIndex = 1;
  else
    profile.HighestIndex = 1;
  for (int i = 0; i < std::ssize(values); ++i) {
    if (values[i] <= values[profile.LowestIndex]) profile.LowestIndex = i;
    if (values[i] > values[profile.HighestIndex]) {
      profile.NextHighestIndex = std::exchange(profile.HighestIndex, i);
    } else if (i != profile.HighestIndex && values[i] > values[profile.NextHighestIndex]) {
      profile.NextHighestIndex = i;
    }
  }
  return profile;
}

struct Simplex {
  ObjectiveFunctionDelegate const& Function;
  std::vector<Vector> Vertices;
  std::vector<double> Values;

  void Append(Vector vertex) {
    Values.push_back(Function(vertex.Components()));
    Vertices.push_back(std::move(vertex));
  }

  // Moves the highest vertex along its line through the centre of the others, if that improves it.
  double TryScale(double scale, int highest) {
    Vector centre(Vertices[0].NDimensions());
    for (int i = 0; i < std::ssize(Vertices); ++i) {
      if (i != highest) centre = centre.Add(Vertices[i]);
    }
    centre = centre.Multiply(1.0 / (Vertices.size() - 1));
    Vector trial = Vertices[highest].Subtract(centre).Multiply(scale).Add(centre);
    double const value = Function(trial.Components());
    if (value < Values[highest]) {
      Vertices[highest] = std::move(trial);
      Values[highest] = value;
    }
    return value;
  }

  void Shrink(int lowest) {
    for (int i = 0; i < std::ssize(Vertices); ++i) {
      if (i == lowest) continue;
      Vertices[i] = Vertices[i].Add(Vertices[lowest]).Multiply(0.5);
      Values[i] = Function(Vertices[i].Components());
    }
  }
};

void RequireSameDimensions(Vector const& a, Vector const& b, char const* message) {
  if (a.NDimensions() != b.NDimensions()) throw std::invalid_argument(message);
}

}  // namespace

Vector Vector::Add(Vector const& other) const {
  RequireSameDimensions(*this, other, "Can only add vectors of the same dimensionality");
  Vector result = *this;
  for (int i = 0; i < NDimensions(); ++i) result.m_Components[i] += other.m_Components[i];
  return result;
}

Vector Vector::Subtract(Vector const& other) const {
  RequireSameDimensions(*this, other, "Can only subtract vectors of the same dimensionality");
  return Add(other.Multiply(-1));
}

Vector Vector::Multiply(double factor) const {
  Vector result = *this;
  for (double& component : result.m_Components) component *= factor;
  return result;
}

double Vector::DotProduct(Vector const& other) const {
  RequireSameDimensions(*this, other, "Can only compute dot product for vectors of the same dimensionality");
  return std::inner_product(m_Components.begin(), m_Components.end(), other.m_Components.begin(), 0.0);
}

QString Vector::ToString() const {
  QStringList texts;
  for (double const component : m_Components) texts += Format(u"{0}", component);
  return Format(u"[ {0} ]", texts.join(u", "));
}

RegressionResult NelderMead::Regress(std::vector<SimplexConstant> const& simplexConstants, double convergenceTolerance,
                                     int maxEvaluations, ObjectiveFunctionDelegate const& objectiveFunction) {
  if (!objectiveFunction) {
    throw std::logic_error("ObjectiveFunction must be set to a valid ObjectiveFunctionDelegate");
  }
  if (simplexConstants.empty()) throw std::logic_error("SimplexConstants must be initialized");

  Vector start(static_cast<int>(simplexConstants.size()));
  for (int i = 0; i < start.NDimensions(); ++i) start.Item(i) = simplexConstants[i].Value;
  Simplex simplex{objectiveFunction, {}, {}};
  simplex.Append(start);
  for (int i = 0; i < start.NDimensions(); ++i) {
    Vector vertex = start;
    vertex.Item(i) += simplexConstants[i].InitialPerturbation;
    simplex.Append(std::move(vertex));
  }

  auto const& values = simplex.Values;
  for (int evaluations = 0;;) {
    auto const [highest, nextHighest, lowest] = Rank(values);
    // The lowest vertex stays as it is through the moves that follow.
    auto const result = [&, best = lowest](TerminationReason reason) {
      return RegressionResult{reason, simplex.Vertices[best].Components(), values[best], evaluations};
    };
    double const spread = 2 * std::abs(values[highest] - values[lowest]) /
                          (std::abs(values[highest]) + std::abs(values[lowest]) + Jitter);
    if (spread < convergenceTolerance) return result(TerminationReason::Converged);

    double const reflected = simplex.TryScale(-1, highest);
    ++evaluations;
    if (reflected <= values[lowest]) {
      simplex.TryScale(2, highest);
      ++evaluations;
    } else if (reflected >= values[nextHighest]) {
      double const before = values[highest];
      double const contracted = simplex.TryScale(0.5, highest);
      ++evaluations;
      if (contracted >= before) {
        simplex.Shrink(lowest);
        evaluations += static_cast<int>(values.size());
      }
    }
    if (evaluations >= maxEvaluations) return result(TerminationReason::MaxFunctionEvaluations);
  }
}

}  // namespace Kavrel::Orvo::NelderMeadSimplex
