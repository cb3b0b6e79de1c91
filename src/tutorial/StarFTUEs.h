#pragma once

#include "tutorial/MenuFTUEBehaviour.h"

namespace Quorvel::Tutorial {
class Interceptor;
}

// What the map explains about stars.
namespace Quorvel {

// The chest that fills with stars. It points at Play afterwards, until the player goes on.
class FTUE_ExplainStarChest : public MenuFTUEBehaviour {
  COMPONENT_BODY(FTUE_ExplainStarChest)
 public:
  bool IsRunnable() const override;
  void Prepare() override;
  bool SharesScreen() const override { return arrow_ != nullptr; }
  Routine Run() override;

 private:
  Tutorial::PopupData starChest_;
  Handle<Tutorial::Interceptor> arrow_;  // at Play
};

class FTUE_FullStarChest : public MenuFTUEBehaviour {
  COMPONENT_BODY(FTUE_FullStarChest)
 public:
  bool IsRunnable() const override;
  Routine Run() override;

 private:
  Tutorial::PopupData full_;
};

// Where worlds are completed with stars: how many this one takes.
class FTUE_ExplainStarProgress : public MenuFTUEBehaviour {
  COMPONENT_BODY(FTUE_ExplainStarProgress)
 public:
  bool IsRunnable() const override;
  Routine Run() override;

 private:
  Tutorial::PopupData progress_;
};

}  // namespace Quorvel
