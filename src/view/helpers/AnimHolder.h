#pragma once

#include "core/Assert.h"
#include "engine/animation/Animator.h"

namespace Quorvel {

// An animator and what it animates, for code that makes the pair from one template.
class AnimHolder : public Component {
  COMPONENT_BODY(AnimHolder)
 public:
  ::Quorvel::Animator* Animator() const { return animator_.Get(); }
  template <class T>
  T* GetItem() const {
    T* item = item_ ? item_->Get<T>() : nullptr;
    Assert::IsTrue(item || !item_, "the item is of the wanted class");
    return item;
  }

 private:
  Handle<::Quorvel::Animator> animator_;
  Handle<SceneObject> item_;
};

}  // namespace Quorvel
