#include "scene/models/Catalogue.h"

#include <algorithm>

#include "foundation/Log.h"
#include "scene/models/Solids.h"

namespace Kavrel::Orvo {
namespace {

// A position for each foot pair. Feet that are close together are made narrower.
QList<QMatrix4x4> FootPlaces(Catalogue::Model& model, float left, float right) {
  int const n = std::clamp(model.Count, 0, Models::MaxFeet);
  float const pitch = (right - left) / std::max(n - 1, 1);
  QList<QMatrix4x4> places(n);
  for (int i = 0; i < n; ++i) {
    float const x = n == 1 ? (left + right) / 2 : left + i * pitch;
    places[i].translate(x, 0, 0);
    places[i].scale(std::min(1.f, pitch / 0.56f), 1, 1);
    model.Points[QString("F%1").arg(i + 1)] = {x, Models::Floor, 1.02f};
    model.Points[QString("F%1_Pivot").arg(n - i)] = {x, 0, 0};
  }
  return places;
}

}  // namespace

Catalogue::Catalogue(QString const& text) {
  QString entry;
  for (QString line : text.split('\n')) {
    line = line.section('#', 0, 0);
    if (!line.startsWith(' ') && line.contains(':')) {
      entry = line.section(':', 0, 0);
      line = line.section(':', 1);
    }
    for (QString const& part : line.split(';')) {
      Statement statement;
      for (QString const& token : part.simplified().split(' ', Qt::SkipEmptyParts)) {
        bool isNumber = false;
        float const number = token.toFloat(&isNumber);
        if (isNumber && !statement.isEmpty())
          statement.last().Numbers << number;
        else
          statement << Word{token, {}};
      }
      if (!statement.isEmpty()) m_Entries[entry] << statement;
    }
  }
}

Catalogue::Model Catalogue::Build(QString const& name, int count) const {
  Model model;
  model.Count = count;
  Add(model, name, {}, 0);
  return model;
}

void Catalogue::Add(Model& model, QString const& name, QMatrix4x4 const& outer, int depth) const {
  if (!m_Entries.contains(name) || depth > 8) return Log::Error(MODULE, u"No model or part named {0}", name);
  for (Statement const& statement : m_Entries[name]) {
    Word const& head = statement.first();
    if (head.Name == "count") {
      if (model.Count < 0) model.Count = qRound(head.Numbers.value(0));
      continue;
    }
    for (QMatrix4x4 const& place : Places(model, statement)) {
      if (head.Name == "point")
        model.Points[statement.value(1).Name] = (outer * place).map(QVector3D());
      else if (head.Name[0].isUpper())
        Add(model, head.Name, outer * place, depth + 1);
      else if (!AddSolid(model, statement, outer * place))
        Log::Error(MODULE, u"{0} has a wrong solid of {1}", name, head.Name);
    }
  }
}

QList<QMatrix4x4> Catalogue::Places(Model& model, Statement const& statement) {
  QList<QMatrix4x4> places(1);
  for (auto const& [word, numbers] : statement) {
    float const a = numbers.value(0), b = numbers.value(1), c = numbers.value(2);
    if (word == "feet") return FootPlaces(model, a, b);

    QMatrix4x4 step;
    int copies = 0;  // 0: the step moves the places that there are
    if (word == "at") {
      step.translate(a, b, c);
    } else if (word == "size") {
      step.scale(a);
    } else if (word == "rx" || word == "ry" || word == "rz") {
      step.rotate(a, word == "rx", word == "ry", word == "rz");
    } else if (word == "ring" || word == "bolts") {
      copies = std::max(word == "ring" ? qRound(a) : model.Count, 1);
      step.rotate(numbers.value(1, 360.f / copies), 1, 0, 0);
    } else if (word == "row") {
      copies = qRound(a);
      step.translate(b, c, numbers.value(3));
    } else if (word == "sides" || word == "ends" || word == "around") {
      copies = 2;
      step.scale(word == "sides" ? 1 : -1, 1, word == "ends" ? 1 : -1);
    }
    if (copies == 0)
      for (QMatrix4x4& place : places) place = step * place;
    for (qsizetype i = 0, added = places.size() * (copies - 1); i < added; ++i) places << step * places[i];
  }
  return places;
}

bool Catalogue::AddSolid(Model& model, Statement const& statement, QMatrix4x4 const& place) {
  static QHash<QString, QVector4D> const finishes{
      {"paint", {1, 0, 0, 1}},   {"trim", {0.55, 0, 0, 1}}, {"steel", {0, 0.6, 1, 1}}, {"cast", {0, 0.3, 0.2, 1}},
      {"dark", {0, 0.03, 0, 1}}, {"white", {0, 1.2, 0, 1}}, {"glow", {1, 0, -1, 1}}};
  auto const find = [&](char const* name) { return std::ranges::find(statement, QLatin1String(name), &Word::Name); };
  auto const number = [&](char const* name, float usual) {
    return find(name) == statement.end() ? usual : find(name)->Numbers.value(0, usual);
  };
  auto const [shape, v] = statement.value(1);
  QList<QVector2D> pairs;
  for (qsizetype i = 0; i + 1 < v.size(); i += 2) pairs << QVector2D(v[i], v[i + 1]);
  if (shape == "box" && pairs.size() == 3) pairs = {pairs[0], {v[4], v[2]}, {v[4], v[3]}, {v[5], v[3]}, {v[5], v[2]}};
  if (!finishes.contains(statement[0].Name) || pairs.size() < (shape == "turn" ? 2 : 4)) return false;

  QVector4D const finish = finishes[statement[0].Name];
  float const round = number("round", 0.018f);
  std::size_t const first = model.Solids.Vertices.size();
  if (shape == "turn")
    Solids::Turn(model.Solids, pairs, round, finish, place);
  else
    Solids::Extrude(model.Solids, pairs.mid(1), v[0], v[1], round, number("edge", round), finish, place);

  if (find("stretch") == statement.end()) return true;
  for (std::size_t i = first; i < model.Solids.Vertices.size(); ++i) {
    float& x = model.Solids.Vertices[i].Position[0];
    x += std::clamp(x / 0.3f, -1.f, 1.f) * model.Count / 2;
  }
  return true;
}

}  // namespace Kavrel::Orvo
