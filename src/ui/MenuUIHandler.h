#pragma once

#include "commands/CommandQueue.h"
#include "commands/Ease.h"
#include "engine/ui/UiRect.h"

namespace Quorvel {

// Moves the bars of the menu out of the picture while a large popup shows, and back when it goes.
class MenuUIHandler : public Component {
  COMPONENT_BODY(MenuUIHandler)
 public:
  bool IsActive = false;  // exactly one handler is: that of the menu, or that of a level
  virtual void Reset();   // everything back in its place, at once

  struct Item {
    Handle<UiRect> transform;
    glm::vec2 offset{0};  // from where it rests to where it hides
    glm::vec2 DefaultPosition{0};
    bool IsInitialized = false;
    void Init();
  };

 protected:
  void OnWake() override;
  void OnFrame() override;
  bool CanShow(const ClassInfo& popup) const;
  bool IsAtRest() const { return !isSlidedOut_ && !queue_; }
  // The additional commands run beside the slides of the items.
  virtual void HandleItems(const ClassInfo& popup, bool showIn, std::vector<CommandDelegate> additionalCmds);
  void MoveItems(bool showIn, std::vector<CommandDelegate> additionalCmds, bool isForced);
  static CommandDelegate Slide(Handle<UiRect> bar, const glm::vec2& destination, bool showIn, bool isForced);
  static CommandEase SlideEase(bool showIn);
  static constexpr double slideSeconds = 0.25;

 private:
  std::vector<Item> items_;
  std::shared_ptr<CommandQueue> queue_;
  bool isSlidedOut_ = false;
  Subscription shown_, hidden_, tutorialStarted_, turned_;
};

}  // namespace Quorvel
