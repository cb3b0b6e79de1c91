#pragma once

#include "engine/ui/UiRect.h"
#include "model/dealing/ArtSystem.h"

namespace Quorvel::View {

// A gauge for developers: the draw luck's corridor, and where the level stands in it. It asks the system for
// advice once a frame, and each question counts as a deal: a level under the gauge is dealt differently.
class ArtIndicator : public Component, public IArtIndicator {
  COMPONENT_BODY(ArtIndicator)
 public:
  void SetArtSystem(ArtSystem* artSystem) override;

 protected:
  void OnFrame() override;

 private:
  void Place(const Handle<UiRect>& marker, std::optional<double> value) const;  // hidden without a value

  Handle<UiRect> fullHeight_;  // as high as the value 1
  Handle<UiRect> force_;       // an arrow that points to the left: it turns up to climb
  Handle<UiRect> target_, input_, output_, lowerBound_, upperBound_;
  std::weak_ptr<ArtSystem> artSystem_;
};

}  // namespace Quorvel::View
