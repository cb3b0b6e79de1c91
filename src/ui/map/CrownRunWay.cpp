#include "ui/map/CrownRunWay.h"

#include <cmath>

#include "commands/ValueTweens.h"
#include "core/services/Audio.h"
#include "core/types/Sounds.h"
#include "engine/Engine.h"
#include "player/Lookups.h"
#include "player/PathAddressable.h"
#include "presentation/assets/SolitaireAddressableManager.h"
#include "presentation/popups/PopupManager.h"
#include "ui/map/IOnMap.h"
#include "ui/map/MapRecords.h"
#include "ui/map/MenuProgressMapUI.h"

namespace Quorvel {

COMPONENT(CrownRunWay, Component, FIELDS(picture_, figure_, figureAnimator_, stops_, lights_))

// Each time the map comes back: its picture may not have come before, and a hop that nobody saw has ended.
void CrownRunWay::OnEnabled() {
  const auto show = [picture = picture_](SpriteRef sprite) {
    if (!picture) return;
    picture->SetSprite(std::move(sprite));
    picture->Object().SetActive(true);
  };
  Lookups::Assets().LoadAddressableAsset<SpriteRef>(
      PathAddressable(PathAddressable::CrownRunAddressable).WaySpriteAddress(), show);
  PlaceAt(reached_.value_or(0));
}

float CrownRunWay::StopFor(const CrownRunOnMap& run) const {
  const auto throne = static_cast<float>(stops_.size() - 1);
  if (run.Rank == 0) return throne;
  constexpr float toFirst = 25;  // crowns; each further lantern wants twice as many
  const float share = static_cast<float>(run.Score) / toFirst;
  return std::min(share < 1 ? share : 1 + std::log2(share), throne - 1);
}

void CrownRunWay::OnFrame() {
  const bool isCovered = PopupManager::Instance().GetCurrentPopup();
  if (hop_.IsRunning()) {
    if (!isCovered) return;
    hop_.Stop();
    figureAnimator_->Play(MenuProgressMapUI::BunnyIdleAnim);
    reached_ = shown_;  // from there he hops once he can be seen
  }
  const float speed = isCovered ? 0 : 1;  // so that nothing is drawn under a popup
  if (figureAnimator_->Speed() != speed) figureAnimator_->SetSpeed(speed);
  const double now = GetEngine().UnscaledTime();
  if (isCovered || now < nextLook_) return;
  nextLook_ = now + 1.0 / 6;
  Follow();
}

void CrownRunWay::Follow() {
  const auto run = IOnMap<CrownRunOnMap>::Ask();
  if (!run) return;
  const float stop = StopFor(*run);
  const std::optional<float> before = std::exchange(reached_, stop);
  if (before && stop > *before) {
    hop_ = StartRoutine(HopTo(stop));
  } else if (before != stop) {
    PlaceAt(stop);
  }
}

void CrownRunWay::PlaceAt(float stop) {
  shown_ = stop;
  const std::size_t from = std::min(static_cast<std::size_t>(stop), stops_.size() - 2);
  const float share = stop - static_cast<float>(from);
  const UiRect &here = *stops_[from], &next = *stops_[from + 1];
  figure_->SetAnchoredPosition(glm::mix(here.AnchoredPosition(), next.AnchoredPosition(), share));
  figure_->Object().SetLocalScale(glm::mix(here.Object().LocalScale(), next.Object().LocalScale(), share));
  for (std::size_t i = 0; i < lights_.size(); ++i) {
    const bool isLit = stop >= static_cast<float>(i + 1);
    if (lights_[i]->ActiveSelf() != isLit) lights_[i]->SetActive(isLit);
  }
}

// The clip carries the body through the air, and this the figure.
Routine CrownRunWay::HopTo(float stop) {
  figureAnimator_->SetSpeed(1);
  figureAnimator_->Play(MenuProgressMapUI::BunnyMoveAnim);
  co_yield Commands::WaitForSeconds(1.1666666);
  const Ref<float> place([this] { return shown_; }, [this](const float& value) { PlaceAt(value); });
  co_yield Commands::ChangeTo(place, stop, 0.4, Ease::InOutSin());
  PlaceAt(stop);  // exactly: else he would hop on from beside it
  PlayAudio(SoundEffectType::ProgressMapBunnyLandNormal);
  co_yield Commands::WaitForSeconds(0.8);
}

}  // namespace Quorvel
