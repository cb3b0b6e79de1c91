#pragma once

#include "commands/CommandQueue.h"
#include "engine/scene/Component.h"

namespace Quorvel {

// Moves the bars of the menu out of the picture while a large popup shows, and back when it goes.
class MenuUIHandler : public Component {
  COMPONENT_BODY(MenuUIHandler)
 public:
  bool IsActive = false;  // exactly one handler is: that of the menu, or that of a level
  virtual void Reset();   // everything back in its place, at once

  struct Item {
    Handle<SceneObject> transform;
    glm::vec3 offset{0};  // from where it rests to where it hides
    glm::vec3 DefaultPosition{0};
    bool IsInitialized = false;
    void Init();
  };

 protected:
  void OnWake() override;
  void OnFrame() override;
  bool CanShow(const ClassInfo& popup) const;
  bool IsSlidedOut() const { return isSlidedOut_; }
  bool IsSliding() const { return queue_ != nullptr; }
  // The additional commands run beside the slides of the items.
  virtual void HandleItems(const ClassInfo& popup, bool showIn, std::vector<CommandDelegate> additionalCmds);
  void MoveItems(bool showIn, std::vector<CommandDelegate> additionalCmds, bool isForced);
  static CommandDelegate Slide(Handle<SceneObject> object, const glm::vec3& destination, bool showIn,
                               bool isForced);

 private:
  std::vector<Item> items_;
  std::shared_ptr<CommandQueue> queue_;
  bool isSlidedOut_ = false;
  Subscription shown_, hidden_, tutorialStarted_;
};

}  // namespace Quorvel
