/*
 * Builds Ref objects that read and write one value of a camera, material, layout element or
 * rectangle through a pair of functions. Cameras, layout elements and rectangles go through
 * MakeTargetRef with a handle, while materials go through MakePropertyRef, which checks the
 * property when the reference is made. Some references are built from others: background channels
 * from the background colour, pixels from the viewport, corners from two edges. The functions here
 * keep no value between calls. Where a setter takes several values together, the write fetches the
 * others first and passes them back.
 */
#include "commands/more/PropertyRefs.h"

namespace Quorvel {
namespace {

// Both checks run once, when the reference is made, so a wrong property fails here and not at the
// first read or write. The two functions hold their own copies of the material reference and the
// property, and std::invoke lets get and set be pointers to member functions.
template <class T, class Get, class Set>
Ref<T> MakePropertyRef(MaterialRef material, Material::Property property, Get get, Set set) {
  if (!material) throw ArgumentNullError("material");
  if (!material->Has(property)) {
    throw InvalidOperationError(fmt::format("Material doesn't have property with ID {}", property));
  }
  return Ref<T>([=] { return std::invoke(get, *material, property); },
                [=](const T& value) { std::invoke(set, *material, property, value); });
}

// Turns a name into an ID after checking it. The check is made by name so that the error can show
// that name; the later one in MakePropertyRef could only show the ID.
Material::Property Existing(const MaterialRef& material, std::string_view property) {
  if (!material) throw ArgumentNullError("material");
  if (property.empty()) throw ArgumentNullError("property");
  if (!material->Has(property)) {
    throw InvalidOperationError(fmt::format("Material doesn't have property named {}", property));
  }
  return Material::PropertyOf(property);
}

// One of the sizes of a layout element, which lie in pairs of width and height.
Ref<float> MakeWishRef(Handle<LayoutElement> element, int axis,
                       const glm::vec2& (LayoutElement::*get)() const,
                       void (LayoutElement::*set)(const glm::vec2&)) {
  return MakeTargetRef<float>(
      element, "layoutElement", [=](LayoutElement& target) { return (target.*get)()[axis]; },
      [=](LayoutElement& target, float value) {
        // The setter takes width and height together, so the other one is read again and written
        // back unchanged. With sizes (100, 40), axis 1 and value 60 it receives (100, 60).
        glm::vec2 sizes = (target.*get)();
        sizes[axis] = value;
        (target.*set)(sizes);
      });
}

Ref<glm::vec2> MakeCornerRef(Handle<UiRect> transform, Edge horizontal, Edge vertical) {
  // The corner has no state of its own: x and y are two edge references, so it reads offsets and
  // writes insets as they do.
  const Ref<float> x = ToEdgeInsetRef(transform, horizontal), y = ToEdgeInsetRef(transform, vertical);
  return Ref<glm::vec2>([=] { return glm::vec2(x.Value(), y.Value()); },
                        [=](const glm::vec2& corner) {
                          x.SetValue(corner.x);
                          y.SetValue(corner.y);
                        });
}

}  // namespace

Ref<float> ToRedRef(const Ref<Color>& color) { return MakePartRef(color, &Color::R); }
Ref<float> ToGreenRef(const Ref<Color>& color) { return MakePartRef(color, &Color::G); }
Ref<float> ToBlueRef(const Ref<Color>& color) { return MakePartRef(color, &Color::B); }

Ref<float> ToFieldOfViewRef(Handle<Camera> camera) {
  return MakeTargetRef<float>(camera, "camera", &Camera::FieldOfView, &Camera::SetFieldOfView);
}
Ref<float> ToAspectRef(Handle<Camera> camera) {
  return MakeTargetRef<float>(camera, "camera", &Camera::Aspect, &Camera::SetAspect);
}
Ref<float> ToNearClipPlaneRef(Handle<Camera> camera) {
  // The planes are set together, so writing one passes the other as it is at that moment: with
  // planes at 1 and 500, writing 2 here sets 2 and 500.
  return MakeTargetRef<float>(
      camera, "camera", [](Camera& target) { return target.NearClipPlane(); },
      [](Camera& target, float distance) { target.SetClipPlanes(distance, target.FarClipPlane()); });
}
Ref<float> ToFarClipPlaneRef(Handle<Camera> camera) {
  return MakeTargetRef<float>(
      camera, "camera", [](Camera& target) { return target.FarClipPlane(); },
      [](Camera& target, float distance) { target.SetClipPlanes(target.NearClipPlane(), distance); });
}
Ref<Color> ToBackgroundColorRef(Handle<Camera> camera) {
  // A camera without a background reads as transparent black. A write always hands over a colour,
  // so this reference can't bring back the state without one.
  return MakeTargetRef<Color>(
      camera, "camera", [](Camera& target) { return target.Background().value_or(Color{0, 0, 0, 0}); },
      [](Camera& target, const Color& color) { target.SetBackground(color); });
}
Ref<float> ToBackgroundRedRef(Handle<Camera> camera) { return ToRedRef(ToBackgroundColorRef(camera)); }
Ref<float> ToBackgroundGreenRef(Handle<Camera> camera) { return ToGreenRef(ToBackgroundColorRef(camera)); }
Ref<float> ToBackgroundBlueRef(Handle<Camera> camera) { return ToBlueRef(ToBackgroundColorRef(camera)); }
Ref<float> ToBackgroundAlphaRef(Handle<Camera> camera) { return ToAlphaRef(ToBackgroundColorRef(camera)); }
Ref<Rect> ToRectRef(Handle<Camera> camera) {
  return MakeTargetRef<Rect>(
      camera, "camera",
      [](Camera& target) {
        // The vector holds x, y, width and height in this order, so z and w are sizes and not the
        // opposite corner.
        const glm::vec4& view = target.Viewport();
        return Rect{view.x, view.y, view.z, view.w};
      },
      [](Camera& target, const Rect& rect) {
        target.SetViewport({rect.X, rect.Y, rect.Width, rect.Height});
      });
}
Ref<Rect> ToPixelRectRef(Handle<Camera> camera) {
  const Ref<Rect> parts = ToRectRef(camera);
  // Asked again at each read and write, so that a change in the target's size is followed. If the
  // camera is gone, a size of 1 keeps the divisions below from dividing by zero.
  const auto pixels = [camera] {
    const Camera* target = camera.Get();
    return target ? glm::vec2(target->TargetSize()) : glm::vec2(1);
  };
  return Ref<Rect>(
      [=] {
        // On a target of 800 by 600, the part {0.5, 0, 0.5, 1} becomes {400, 0, 400, 600}.
        const Rect part = parts.Value();
        const glm::vec2 size = pixels();
        return Rect{part.X * size.x, part.Y * size.y, part.Width * size.x, part.Height * size.y};
      },
      [=](const Rect& rect) {
        const glm::vec2 size = pixels();
        // The way back: {200, 150, 400, 300} on 800 by 600 is stored as {0.25, 0.25, 0.5, 0.5}.
        parts.SetValue({rect.X / size.x, rect.Y / size.y, rect.Width / size.x, rect.Height / size.y});
      });
}

Ref<int> ToIntPropertyRef(MaterialRef material, Material::Property property) {
  return MakePropertyRef<int>(std::move(material), property, &Material::Int, &Material::SetInt);
}
Ref<float> ToFloatPropertyRef(MaterialRef material, Material::Property property) {
  return MakePropertyRef<float>(std::move(material), property, &Material::Float, &Material::SetFloat);
}
Ref<glm::vec4> ToVectorPropertyRef(MaterialRef material, Material::Property property) {
  return MakePropertyRef<glm::vec4>(std::move(material), property, &Material::Vector, &Material::SetVector);
}
Ref<Color> ToColourPropertyRef(MaterialRef material, Material::Property property) {
  // The cast picks one signature of SetColor, because a deduced template parameter can't choose
  // between overloads.
  return MakePropertyRef<Color>(
      std::move(material), property, &Material::ColorOf,
      static_cast<void (Material::*)(Material::Property, const Color&)>(&Material::SetColor));
}
// The overloads that take a name resolve it once, through Existing; after that the reference works
// with the ID alone.
Ref<int> ToIntPropertyRef(MaterialRef material, std::string_view property) {
  return ToIntPropertyRef(material, Existing(material, property));
}
Ref<float> ToFloatPropertyRef(MaterialRef material, std::string_view property) {
  return ToFloatPropertyRef(material, Existing(material, property));
}
Ref<glm::vec4> ToVectorPropertyRef(MaterialRef material, std::string_view property) {
  return ToVectorPropertyRef(material, Existing(material, property));
}
Ref<Color> ToColourPropertyRef(MaterialRef material, std::string_view property) {
  return ToColourPropertyRef(material, Existing(material, property));
}

// In these six, axis 0 is the width and 1 the height, matching x and y of the vector.
Ref<float> ToMinWidthRef(Handle<LayoutElement> layoutElement) {
  return MakeWishRef(layoutElement, 0, &LayoutElement::Minimum, &LayoutElement::SetMinimum);
}
Ref<float> ToMinHeightRef(Handle<LayoutElement> layoutElement) {
  return MakeWishRef(layoutElement, 1, &LayoutElement::Minimum, &LayoutElement::SetMinimum);
}
Ref<float> ToPreferredWidthRef(Handle<LayoutElement> layoutElement) {
  return MakeWishRef(layoutElement, 0, &LayoutElement::Preferred, &LayoutElement::SetPreferred);
}
Ref<float> ToPreferredHeightRef(Handle<LayoutElement> layoutElement) {
  return MakeWishRef(layoutElement, 1, &LayoutElement::Preferred, &LayoutElement::SetPreferred);
}
Ref<float> ToFlexibleWidthRef(Handle<LayoutElement> layoutElement) {
  return MakeWishRef(layoutElement, 0, &LayoutElement::Flexible, &LayoutElement::SetFlexible);
}
Ref<float> ToFlexibleHeightRef(Handle<LayoutElement> layoutElement) {
  return MakeWishRef(layoutElement, 1, &LayoutElement::Flexible, &LayoutElement::SetFlexible);
}

Ref<glm::vec2> ToOffsetMinRef(Handle<UiRect> transform) {
  return MakeTargetRef<glm::vec2>(transform, "transform", &UiRect::OffsetMin, &UiRect::SetOffsetMin);
}
// Takes the offset with its sign, unlike SetRightAnchor and SetTopAnchor: an edge 30 inwards from
// the right is -30 here.
Ref<glm::vec2> ToOffsetMaxRef(Handle<UiRect> transform) {
  return MakeTargetRef<glm::vec2>(transform, "transform", &UiRect::OffsetMax, &UiRect::SetOffsetMax);
}
Ref<glm::vec2> ToAnchorMinRef(Handle<UiRect> transform) {
  return MakeTargetRef<glm::vec2>(transform, "transform", &UiRect::AnchorMin, &UiRect::SetAnchorMin);
}
Ref<glm::vec2> ToAnchorMaxRef(Handle<UiRect> transform) {
  return MakeTargetRef<glm::vec2>(transform, "transform", &UiRect::AnchorMax, &UiRect::SetAnchorMax);
}
Ref<glm::vec2> ToSizeDeltaRef(Handle<UiRect> transform) {
  return MakeTargetRef<glm::vec2>(transform, "transform", &UiRect::SizeDelta, &UiRect::SetSizeDelta);
}
Ref<glm::vec2> ToSizeRef(Handle<UiRect> transform) {
  return MakeTargetRef<glm::vec2>(transform, "transform", &UiRect::Size,
                                  static_cast<void (UiRect::*)(const glm::vec2&)>(&UiRect::SetSize));
}

Ref<float> ToEdgeInsetRef(Handle<UiRect> transform, Edge edge) {
  return MakeTargetRef<float>(
      transform, "transform",
      [edge](UiRect& rect) {
        // Left and bottom belong to the minimum corner, right and top to the maximum one.
        switch (edge) {
          case Edge::Left:
            return rect.OffsetMin().x;
          case Edge::Right:
            return rect.OffsetMax().x;
          case Edge::Top:
            return rect.OffsetMax().y;
          case Edge::Bottom:
            return rect.OffsetMin().y;
        }
        // Reached only by a value outside the four edges; it gives every path a result.
        return 0.0f;
      },
      [edge](UiRect& rect, float inset) {
        // The present size along the edge's own axis is passed on, height for top and bottom and
        // width for left and right, so that the write moves the rectangle without asking for
        // another size.
        const bool isVertical = edge == Edge::Top || edge == Edge::Bottom;
        rect.SetInset(edge, inset, rect.Size()[isVertical ? 1 : 0]);
      });
}
// The horizontal edge goes first, since MakeCornerRef puts it in x and the vertical one in y.
Ref<glm::vec2> ToBottomLeftRef(Handle<UiRect> transform) {
  return MakeCornerRef(transform, Edge::Left, Edge::Bottom);
}
Ref<glm::vec2> ToTopLeftRef(Handle<UiRect> transform) {
  return MakeCornerRef(transform, Edge::Left, Edge::Top);
}
Ref<glm::vec2> ToTopRightRef(Handle<UiRect> transform) {
  return MakeCornerRef(transform, Edge::Right, Edge::Top);
}
Ref<glm::vec2> ToBottomRightRef(Handle<UiRect> transform) {
  return MakeCornerRef(transform, Edge::Right, Edge::Bottom);
}

}  // namespace Quorvel
