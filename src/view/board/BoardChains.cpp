/*
 * Plays the records that put up, use and turn round ropes between cards, and those that show or
 * hide clouds. ShowConnectedChain enters each rope in connections_ under its chain id, and the
 * later routines fetch it through ChainAt, so the showing has to come first. Clouds work the same
 * way with cloudViews_ and CloudAt. Both lookups throw MissingView instead of returning nothing.
 */
#include "core/types/Sounds.h"
#include "view/AssetProvider.h"
#include "view/board/BoardView.h"
#include "view/RecordGuard.h"

// Ropes between cards, and clouds over the board.
namespace Quorvel::View {

ConnectedCardsRopeView& BoardView::ChainAt(int chainId) const {
  const auto found = connections_.find(chainId);
  // An entry can be there without a rope: ShowConnectedChain adds it before the rope is built, and
  // leaves it empty when the record names no cards.
  if (found == connections_.end() || !found->second) {
    throw MissingView(fmt::format("the board has no rope {}", chainId));
  }
  return *found->second;
}

WindCloudView& BoardView::CloudAt(int cloudId) const {
  const auto found = cloudViews_.find(cloudId);
  if (found == cloudViews_.end() || !found->second) {
    throw MissingView(fmt::format("the board has no cloud {}", cloudId));
  }
  return *found->second;
}

Routine BoardView::ShowConnectedChain(Record<Result::ShowConnectionChain> connectedChain) {
  // Counted before the next line adds an entry. The first rope therefore gets a step of 0.0075 and
  // the third 0.0077.
  const auto ropesBefore = static_cast<float>(connections_.size());
  auto& place = connections_[connectedChain->chainId];  // others wait for it, also when its cards are missing
  ConnectedCardsRopeView::Positions knobs;
  float front = std::numeric_limits<float>::max();
  for (const int id : connectedChain->cardIds) {
    const CardView& card = CardAt(id);
    front = std::min(front, card.Object().Position().z);
    knobs.push_back(card.GetConnectionPoint());
  }
  if (knobs.empty()) co_return;
  // Just before the frontmost card, and before the ropes that are there already.
  const float step = 0.0001f * ropesBefore + 0.0075f;
  const CardView& first = CardAt(connectedChain->cardIds.front());
  // Smaller z is nearer the front. The step goes through the first card's transform, which may
  // flip its sign, so the absolute value is subtracted from the frontmost z.
  const float depth = std::abs(first.Object().TransformVector({0, 0, step}).z);
  SceneObject& object = assetProvider_->ConnectRopeBlueprint()->Instantiate(&Object());
  object.SetPosition({0, 0, front - depth});
  object.SetRotation(glm::identity<glm::quat>());
  auto* rope = object.Get<ConnectedCardsRopeView>();
  const double duration = rope->Connect(knobs, connectedChain->lengths);
  place = rope;
  // Chain ids count from 0. Before the last one the wait is cut to three quarters, so the next
  // rope starts while this one is still being drawn: 2 seconds become 1.5.
  const bool isLast = connectedChain->chainId == connectedChain->total - 1;
  co_yield Commands::WaitForSecondsSafe(isLast ? duration : duration * 0.75);
}

Routine BoardView::PlayConnectedChain(Record<Result::PlayConnectionChain> connectedChain) {
  const auto& matches = connectedChain->matches;
  for (const auto& match : matches) CardAt(match.match->CardId).SetPlayable();
  const Handle<ConnectedCardsRopeView> rope = ChainAt(connectedChain->chainId);
  rope->BringToFront();
  const int last = static_cast<int>(matches.size()) - 1;
  for (int i = 0; i <= last; ++i) {
    // A copy, because the lambdas below capture it by value and run after this expression has been
    // built.
    const Result::ChainMatch match = matches[static_cast<std::size_t>(i)];
    // A reversed chain lets go of its rope from the other end: with four matches, step 0
    // deactivates index 3 and step 3 index 0. The cards themselves still go in the record's order.
    co_yield Commands::Parallel(
        i < last ? Commands::PlayAudio(SoundEffectType::ConnectedCardsPullDown) : Commands::None(),
        Commands::Coroutine([=, this] { return ShowMatchCard(match.match, i); }),
        Commands::Coroutine([=, this] { return comboNew_->Show(match.combo.increase); }),
        match.combo.reward ? Commands::Coroutine([=, this] { return comboNew_->Show(match.combo.reward); })
                           : Commands::None(),
        rope->Deactivate(connectedChain->isReversed ? last - i : i, connectedChain->isReversed));
  }
  // The rope may have gone during the steps above, hence the check.
  if (rope) rope->BringToDefault();
  co_yield Commands::None();
}

Routine BoardView::ReverseConnectedChain(Record<Result::ReverseConnectionChain> connectedChain) {
  const Handle<ConnectedCardsRopeView> rope = ChainAt(connectedChain->chainId);
  rope->BringToFront();
  rope->Reappear(0.3f);
  co_yield Commands::WaitForSeconds(0.8);
  // Cards that have left the board meanwhile do not hold this up, as HasCard is asked before
  // CardAt.
  co_yield Commands::WaitWhile([this, connectedChain] {
    return std::ranges::any_of(connectedChain->matches, [this](const Result::ChainMatch& match) {
      return HasCard(match.match->CardId) && CardAt(match.match->CardId).IsUpdating();
    });
  });
  if (rope) rope->BringToDefault();
  co_yield Commands::None();
}

Routine BoardView::ShowClouds(Record<Result::ShowClouds> showCloudsResult) {
  co_yield Commands::Do([this, showCloudsResult] {
    if (!showCloudsResult->clouds.empty()) PlayAudio(SoundEffectType::WindCardCloudsAppear);
    for (const Cloud& cloud : showCloudsResult->clouds) {
      // The record names all clouds so far, and a following board brings its own.
      if (cloudViews_.contains(cloud.Id)) continue;
      SceneObject& object = assetProvider_->CloudBlueprint()->Instantiate(anchor_.Get());
      auto* view = object.Get<WindCloudView>();
      view->Init(cloud.Definition);
      // Position and scale are adapted while the cloud still hangs on the anchor; only then does
      // it move up to the anchor's parent.
      object.SetLocalPosition(object.LocalPosition() * scaleFactor_);
      object.SetLocalScale(object.LocalScale() * scaleFactor_);
      object.SetParent(anchor_->Parent());
      object.SetName(fmt::format("Cloud: {} of card {}", cloud.Id, cloud.Definition.WindCardId));
      cloudViews_[cloud.Id] = view;
      view->ShowClouds();
    }
  });
}

Routine BoardView::HideClouds(Record<Result::HideClouds> hideCloudsResult) {
  co_yield Commands::Do([this, hideCloudsResult] {
    // The entries stay in cloudViews_, so that ShowReverseWind can find the same clouds and show
    // them again.
    for (const int id : hideCloudsResult->cloudIds) CloudAt(id).HideClouds();
  });
}

}  // namespace Quorvel::View
