#pragma once

#include "engine/scene/SceneObject.h"

namespace Quorvel::View {

enum class CardViewRenderMode { Back, Front };

// What a child view shows. Each kind of child view has a record of its own, named after it. Fields that may
// be left out of an update are optional.
struct ChildCardViewContent {};

template <class T = void>
class ChildCardView;

// A decoration of a card: ice, a curtain, a face. A card has at most one of each class and owns it.
template <>
class ChildCardView<void> : public Component {
 public:
  static const ClassInfo& StaticClass();
  virtual void SetAlpha(float alpha) = 0;  // of everything it draws
  // Shows what belongs to the front, or hides or changes it for the back.
  virtual void ChangeRenderMode(CardViewRenderMode renderMode) = 0;
  virtual bool IsFace() const { return false; }  // covers the front: the card's edge hangs on it
};

template <class T>
class ChildCardView : public ChildCardView<> {
 public:
  using Content = T;
  virtual void UpdateContent(const T& content) = 0;
};

}  // namespace Quorvel::View
