/*
 * Lays out the rewards of a win streak and gives the boosters their sprites. Init picks one of two
 * animators, and the underlay methods then work on that one, so it has to run before ShowUnderlay.
 * The reward positions come from the row of places alone and do not depend on the animator.
 */
#include "view/effects/WinStreakBoosters.h"

#include "base/Records.h"
#include "commands/CommandBehaviour.h"
#include "core/Assert.h"

namespace Quorvel::View {

RECORD(WinstreakBoosterView::BoostersAsset, booster, item, reward)
COMPONENT(WinStreakRewardsAreaView, Component, FIELDS(animatorJuggle_, animatorClouds_, rewardsPositions_))
COMPONENT(WinstreakBoosterView, Component, FIELDS(items_, boosterCards_, boosters_))

namespace {

// The places by number, from the middle outwards.
std::vector<std::size_t> PlacesFor(std::size_t count, std::size_t all) {
  count = std::min(count, all);
  if (count == 4) return {0, 3, 1, 4};
  if (count == 5) return {0, 3, 1, 4, 2};
  std::vector<std::size_t> places(count == 0 ? all : count);
  for (std::size_t i = 0; i < places.size(); ++i) places[i] = i;
  return places;
}

}  // namespace

void WinStreakRewardsAreaView::Init(WinStreakType type) {
  currentAnimator_ = type == WinStreakType::FlyingHigh ? animatorClouds_ : animatorJuggle_;
}

Handle<SceneObject> WinStreakRewardsAreaView::AnimatorGO() const {
  return currentAnimator_ ? &currentAnimator_->Object() : nullptr;
}

std::vector<glm::vec3> WinStreakRewardsAreaView::GetPositionsFor(int rewardsCount) const {
  Assert::IsTrue(!rewardsPositions_.empty(), "rewardsPositions");
  const auto wanted = static_cast<std::size_t>(std::max(rewardsCount, 0));
  std::vector<glm::vec3> positions;
  for (const std::size_t place : PlacesFor(wanted, rewardsPositions_.size())) {
    // In a row of only four places, the list for four rewards still names place 4. It is dropped
    // here and the fill below makes up the number.
    if (place < rewardsPositions_.size()) positions.push_back(rewardsPositions_[place]->LocalPosition());
  }
  if (positions.empty()) return positions;
  const auto [low, high] = std::ranges::minmax(positions, {}, &glm::vec3::x);
  const float middle = (low.x + high.x) / 2;
  // Only x is shifted: places at -2, 1 and 4 have their middle at 1 and move to -3, 0 and 3.
  for (glm::vec3& position : positions) position.x -= middle;
  // The last in list order is repeated, not the one furthest out: seven rewards on five places put
  // the sixth and seventh on place 2. A count of 0 never gets here with too few.
  if (positions.size() < wanted) positions.resize(wanted, glm::vec3(positions.back()));
  return positions;
}

void WinStreakRewardsAreaView::ShowUnderlay(bool isThicc) {
  currentAnimator_->SetTrigger(isThicc ? "showThicc" : "showThin");
}

void WinStreakRewardsAreaView::HideUnderlay() {
  const Handle<Animator> underlay = currentAnimator_;
  if (!underlay || !underlay->Object().IsActive()) return;
  underlay->SetTrigger("close");
  // The callback holds its own handle, so an Init within this half second cannot make it switch
  // off the other underlay.
  Commands::RunOn(Commands::DelayedAction(0.5,
                                          [underlay] {
                                            if (underlay) underlay->Object().SetActive(false);
                                          }),
                  *this);
}

void WinstreakBoosterView::SetContent(const std::vector<Booster>& boostersToApply) {
  for (std::size_t i = 0; i < boostersToApply.size() && i < items_.size(); ++i) {
    items_[i]->Object().Parent()->SetActive(true);
    const auto asset = std::ranges::find(boosters_, boostersToApply[i], &BoostersAsset::booster);
    // The item's parent is already active by now, so a booster without an asset shows up with the
    // sprite it had before.
    if (asset == boosters_.end()) continue;
    items_[i]->SetSprite(asset->item);
    if (i < boosterCards_.size()) boosterCards_[i]->SetSprite(asset->reward);
  }
}

}  // namespace Quorvel::View
