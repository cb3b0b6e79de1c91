#pragma once

#include "commands/CommandBehaviour.h"
#include "engine/animation/Animator.h"
#include "engine/ui/UiImage.h"

namespace Quorvel {

struct CrownRunOnMap;

// The player's way through the crown run, from lantern to lantern: his crowns take him to the foot of the
// throne, and whoever leads sits on it. When new crowns came, the figure hops on as soon as he can see it.
class CrownRunWay : public Component {
  COMPONENT_BODY(CrownRunWay)
 protected:
  void OnEnabled() override;
  void OnStart() override { Follow(); }
  void OnFrame() override;

 private:
  // Where he stands, counted in stops from the start; a fraction is the way to the next one.
  float StopFor(const CrownRunOnMap& run) const;
  void Follow();
  void PlaceAt(float stop);
  Routine HopTo(float stop);

  Handle<UiImage> picture_;
  Handle<UiRect> figure_;
  Handle<Animator> figureAnimator_;
  std::vector<Handle<UiRect>> stops_;        // the first is the start, the last the throne
  std::vector<Handle<SceneObject>> lights_;  // from the first stop behind the start on

  std::optional<float> reached_;  // where he stands, or will when he has landed
  float shown_ = 0;               // the figure's place
  RoutineHandle hop_;
  double nextLook_ = 0;
};

}  // namespace Quorvel
