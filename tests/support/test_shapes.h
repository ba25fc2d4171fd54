/*
 * Builds small object trees under one folder, applies the results of operations to them and
 * measures what comes out. Shapes are added with their geometry in their own paths, and Do then
 * carries out a result's moves, additions and replacements on the same tree. Pointers from All or
 * At are not owned by the caller, since the layer keeps its children.
 */
#pragma once

#include "document/objects/folder.h"
#include "document/objects/group.h"
#include "document/objects/shape.h"
#include "document/operations/shape_clipper.h"

/// A layer to try operations on. Everything is in document units.
class TestShapes {
 public:
  /// Stands for a picture without needing a file.
  struct Picture : JOV_VektObjectShape {
    // The image kind is all that sets it apart from a plain shape.
    Picture() : JOV_VektObjectShape(kImage) {}
    ObjectPointer CreateInstance() const override { return std::make_unique<Picture>(); }
  };

  template <class T = JOV_VektObjectShape>
  JOV_VektObject* Add(JOV_VektObject* parent = nullptr) {
    return (parent ? parent : &layer)->AddChild(std::make_unique<T>());
  }
  template <class T = JOV_VektObjectShape>
  JOV_VektObject* Box(const JOV_Rect<double>& rect, JOV_VektObject* parent = nullptr) {
    JOV_VektObject* shape = Add<T>(parent);
    shape->GetOwnPaths().AddRect(rect);
    return shape;
  }
  JOV_VektObject* Circle(double x, double y, double radius) {
    JOV_VektObject* shape = Add();
    shape->GetOwnPaths().AddOval({x - radius, y - radius, x + radius, y + radius});
    return shape;
  }
  JOV_VektObject* Line(const Polygon& points, bool closed = false) {
    JOV_VektObject* shape = Add();
    AddPolygon(shape->GetOwnPaths(), points, closed);
    return shape;
  }

  ObjectList All() const {
    ObjectList all;
    for (const auto& child : layer.GetChildren()) all.push_back(child.get());
    return all;
  }
  JOV_VektObject& At(size_t index) const { return *layer.GetChildren().at(index); }
  /// False when the operation did nothing.
  bool Do(OperationResult result) {
    // Asked first, because the change is moved from below.
    const bool changes = !result.change.IsEmpty();
    const auto find = [this](int64_t id) {
      JOV_VektObject* found = nullptr;
      // Once an object matches, the later ones pass it on unchanged; null means that no object has
      // this id.
      layer.VisitTree([&](auto& object) { found = object.GetObjectId() == id ? &object : found; });
      return found;
    };
    for (const auto& [id, matrix] : result.change.moves) find(id)->TransformPaths(matrix);
    for (auto& [place, id, objects] : result.change.additions) {
      const JOV_VektObject* source = place == ObjectChange::kOnTop ? nullptr : find(id);
      // With its source at index 2, an addition above it starts at 2 + 1 = 3, and a second object
      // follows at 4, so they keep their order. Any other place beside a source starts at 2. On
      // top, or with no source found, they go after the layer's last child.
      size_t index =
          source ? size_t(source->GetIndexInParent()) + (place == ObjectChange::kAboveSource)
                 : layer.GetChildren().size();
      for (auto& object : objects)
        (source ? source->GetParent() : &layer)->InsertChild(std::move(object), int(index++));
    }
    // Comes last, as the steps before it look up objects by id in the tree and take theirs out of
    // the change.
    ReplaceInTree(layer, std::move(result.change));
    return changes;
  }

  static double Area(const JOV_VektObject& object) {
    return polygons::GetArea(JOV_VektShapeClipper::ObjectToPolygons(object).area);
  }
  static double Length(const JOV_VektObject& object) {
    double length = 0;
    // Adds up the output paths of the leaves, so a group counts as the sum of its parts.
    object.VisitLeaves([&](const JOV_VektObject& leaf) {
      leaf.VisitOutputPaths([&](const JOV_VektPath& path) { length += path.GetLength(); });
    });
    return length;
  }
  static const JOV_VektPath& PathOf(const JOV_VektObject& object, size_t index = 0) {
    return *object.GetOutputPathList().GetPaths().at(index);
  }

  JOV_VektObjectGroupFolder layer;
};
