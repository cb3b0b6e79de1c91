#pragma once

namespace Quorvel {

class SceneObject;

// How much room something wants along one axis, in UI units. Below 0 means: no wish.
struct LayoutWish {
  float Minimum = -1;
  float Preferred = -1;
  float Flexible = -1;  // its share of the room that is left over
};

// A component that knows how large it wants to be: texts, pictures, layout groups, LayoutElement. Layout
// groups and fitters ask for widths first, hand them out, and then ask for the heights that follow from them.
// Both calls happen often: answer from a cache.
class LayoutSource {
 public:
  virtual ~LayoutSource() = default;
  virtual LayoutWish WidthWish() const = 0;
  // `width` is what it got.
  virtual LayoutWish HeightWish(float width) const = 0;
  // Of several on one object the highest that has a wish decides; equal ones give the largest wish.
  virtual int LayoutPriority() const { return 0; }
  // Whether its wishes come from the rectangles below it, so that a change there is a change here.
  virtual bool AsksBelow() const { return false; }
};

// To be called by a LayoutSource whose wishes may have changed (its text, style or picture). The layout
// around the object is renewed before the next picture. Cheap when no layout depends on it.
void LayoutChanged(SceneObject& object);

}  // namespace Quorvel
