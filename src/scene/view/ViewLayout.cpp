/*
 * Turns a scene into flat items for one view size. Aim looks for a camera that shows the subject
 * and leaves room for the input fields, and Flatten projects the scene with a given camera and
 * places strokes, fields and headers. Both rest on the same Area and WantedCentres, so the room
 * Aim gained suits the fields Flatten places later. No state is kept between the calls.
 */
#include "scene/view/ViewLayout.h"

#include <algorithm>
#include <cmath>

#include "foundation/types/ColorConstants.h"
#include "scene/view/FieldLayout.h"

namespace Kavrel::Orvo {
namespace {

// A subject set on the camera replaces the collected points entirely. Fully transparent objects
// are left out, so they do not push the camera away.
QList<QVector3D> SubjectOf(SceneContent const& content) {
  if (!content.Camera.Subject.isEmpty()) return content.Camera.Subject;
  QList<QVector3D> points = content.Annotations.Points();
  for (SceneObject const& object : content.Objects)
    if (object.Alpha > 0) points << object.Box().Corners();
  for (ScenePlate const& plate : content.Plates) points << plate.Position;
  return points;
}

// A centre of (100, 50) and a size of 140 by 68 give a top left corner of (30, 16).
QRectF RectAround(QPointF centre, QSizeF size) { return {centre - QRectF({}, size).center(), size}; }

}  // namespace

QRectF ViewLayout::Area(SceneContent const& content) const {
  // With the default sizes a row of headers takes 56 + 12 = 68 more off the top.
  double const headers = content.Headers.isEmpty() ? 0 : HeaderSize.height() + Gap;
  QRectF const area = QRectF({}, Size) - Insets - QMarginsF(Gap, Gap + headers, Gap, Gap);
  // A view smaller than its insets still yields 1 by 1, never an empty or negative size.
  return {area.topLeft(), area.size().expandedTo({1, 1})};
}

// A field starts where its connector ends, and continues in the same direction.
QList<QPointF> ViewLayout::WantedCentres(SceneContent const& content, Camera const& camera) const {
  QList<QPointF> centres;
  for (Dimensions::Input const& input : content.Annotations.Inputs) {
    QPointF const start = camera.Project(input.Connector.StartPoint);
    QPointF const along = camera.Project(input.Connector.EndPoint) - start;
    // Moves the centre by half a field, and further if the connector looks short. With a Gap of
    // 12, a projected length of 10 and a width of 140 this is 19.2 - 10 + 70 = 79.2; from a length
    // of 19.2 on it is 70. Below 0.01 the direction means nothing, so the field stays centred.
    auto const beyond = [this](double length, double size) {
      return std::abs(length) < 0.01 ? 0 : std::copysign(std::max(1.6 * Gap - std::abs(length), 0.) + size / 2, length);
    };
    QVector3D const connector = input.Connector.EndPoint - input.Connector.StartPoint;
    // Decided in scene space, so turning the camera does not switch a field between beside and
    // above. (3, 1, 0) is sideways, (2, 1, 1) is not.
    bool const isSideways = std::abs(connector.x()) > std::abs(connector.y()) + std::abs(connector.z());
    centres << camera.Project(input.Position()) + (isSideways ? QPointF(beyond(along.x(), FieldSize.width()), 0)
                                                              : QPointF(0, beyond(along.y(), FieldSize.height())));
  }
  return centres;
}

Camera ViewLayout::Aim(SceneContent const& content, Orbit const& orbit) const {
  CameraSettings const& settings = content.Camera;
  QList<QVector3D> const subject = SubjectOf(content);
  Bounds const box = Bounds::Around(subject);
  // A diagonal of 10 gives 1/18; below about 6.7 the limit of 12 takes over.
  float const closeness = settings.IsOrthographic ? 0 : 1 / std::max(1.8f * box.Size().length(), 12.f);
  Camera aimed{Size, box.Center(), settings.Yaw, settings.Pitch, 1, closeness};

  // The subject becomes smaller when rows of fields would not fit, but keeps at least a third of the height.
  QRectF const area = Area(content);
  QRectF room = area;
  // A narrow subject in a wide view is seen from further away; off the middle it would seem to lean.
  aimed.Closeness = std::min<float>(closeness, aimed.Fitted(subject, room).Scale / (1.5 * Size.width()));
  Camera camera = aimed.Fitted(subject, room);
  // Each round places the fields with the current camera and takes what sticks out of the area off
  // the room. Fields 40 above and 30 below shrink it by 70. It ends when a round gains less than
  // half a unit, or would go below a third.
  for (int round = 0; round < 6 && !content.Annotations.Inputs.isEmpty(); ++round) {
    QRectF used = area;
    for (QPointF const centre : FieldLayout::Arrange(WantedCentres(content, camera), FieldSize, Gap, area, true))
      used |= RectAround(centre, FieldSize);
    QRectF const smaller = room.adjusted(0, area.top() - used.top(), 0, area.bottom() - used.bottom());
    if (smaller.height() > room.height() - 0.5 || smaller.height() < area.height() / 3) break;
    room = smaller;
    camera = aimed.Fitted(subject, room);
  }
  if (orbit == Orbit{}) return camera;

  Camera turned = aimed;
  turned.Yaw += orbit.Yaw;
  turned.Pitch += orbit.Pitch;
  // Room and scale come from the unturned camera. Zoom is applied after the fit, which would
  // otherwise undo it.
  turned = turned.Fitted(subject, room, camera.Scale);
  turned.Scale *= orbit.Zoom;
  return turned;
}

FlatItems ViewLayout::Flatten(SceneContent const& content, Camera const& camera) const {
  auto const flat = [&](QVector3D from, QVector3D to) { return QLineF(camera.Project(from), camera.Project(to)); };
  QColor const thin = ColorConstants::BackgroundAccent;
  FlatItems items;
  for (SceneLine const& line : content.Lines)
    items.Strokes.append({flat(line.From, line.To), line.Color, line.Width, line.IsDashed});
  for (auto const& [from, to, isDashed] : content.Annotations.GuideLines)
    items.Strokes.append({flat(from, to), thin, 1, isDashed});
  for (Dimensions::Line const& line : content.Annotations.DistanceLines)
    items.Arrows << flat(line.StartPoint, line.EndPoint);
  for (QVector3D const& point : content.Annotations.Dots) items.Dots << camera.Project(point);
  for (ScenePlate const& plate : content.Plates) items.Plates.append({camera.Project(plate.Position), plate});

  QRectF const area = Area(content);
  QList<QPointF> const centres = FieldLayout::Arrange(WantedCentres(content, camera), FieldSize, Gap, area);
  for (int i = 0; i < centres.size(); ++i) {
    Dimensions::Input const& input = content.Annotations.Inputs[i];
    // Relies on Arrange keeping the order of the inputs. A repeated key replaces the earlier
    // rectangle.
    QRectF const field = items.Fields[input.Key] = RectAround(centres[i], FieldSize);
    if (input.Connector.StartPoint == input.Connector.EndPoint) continue;
    QPointF const anchor = camera.Project(input.Connector.StartPoint);
    // std::clamp needs ordered limits, so a field must be at least two gaps wide.
    QPointF const nearest(std::clamp(anchor.x(), field.left() + Gap, field.right() - Gap),
                          std::clamp(anchor.y(), field.top(), field.bottom()));
    items.Strokes.append({{anchor, nearest}, thin, 1});
  }

  QList<double> xs;
  for (QVector3D const& point : content.Headers) xs << camera.Project(point).x();
  // Four headers in a width of 800 get 812 / 4 - 12 = 191 each. The lower limit of 1 avoids a
  // division by zero without headers.
  double const width = std::min(HeaderSize.width(), (area.width() + Gap) / std::max<int>(xs.size(), 1) - Gap);
  xs = FieldLayout::Spread(xs, width + Gap, area.left() + width / 2, area.right() - width / 2);
  // Keys and points are read in the same order, so takeFirst pairs each key with its own column.
  for (QString const& key : content.Headers.keys())
    items.Fields[key] = {xs.takeFirst() - width / 2, Insets.top() + Gap, width, HeaderSize.height()};
  return items;
}

}  // namespace Kavrel::Orvo
