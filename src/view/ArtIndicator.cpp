/*
 * Moves the gauge's arrow and markers each frame to what the watched ArtSystem reports. The system
 * is held weakly, so the gauge never keeps it alive.
 */
#include "view/ArtIndicator.h"

namespace Quorvel::View {

COMPONENT(ArtIndicator, Component,
          FIELDS(fullHeight_, force_, target_, input_, output_, lowerBound_, upperBound_))

void ArtIndicator::SetArtSystem(ArtSystem* artSystem) {
  // Null empties the pointer, and OnFrame then does nothing: the markers stay where they were.
  artSystem_ = artSystem ? artSystem->Watch() : std::weak_ptr<ArtSystem>();
}

void ArtIndicator::OnFrame() {
  const auto system = artSystem_.lock();
  if (!system) return;
  // Asked even when no arrow is bound.
  const ArtForceType advice = system->GetForceType();
  if (force_) {
    force_->Object().SetActive(advice != ArtForceType::None);
    if (advice != ArtForceType::None)
      force_->Object().SetLocalEulerAngles({0, 0, advice == ArtForceType::Climb ? -90.0f : -270.0f});
  }
  Place(target_, system->TargetValue);
  Place(input_, system->CurrentInputValue);
  Place(output_, system->CurrentOutputValue);
  Place(lowerBound_, system->CurrentLowerBoundValue);
  Place(upperBound_, system->CurrentUpperBoundValue);
}

void ArtIndicator::Place(const Handle<UiRect>& marker, std::optional<double> value) const {
  if (!marker || !fullHeight_) return;
  marker->Object().SetActive(value.has_value());
  if (value)
    marker->SetAnchoredPosition(
        {marker->AnchoredPosition().x, static_cast<float>(*value) * fullHeight_->Size().y});
}

}  // namespace Quorvel::View
