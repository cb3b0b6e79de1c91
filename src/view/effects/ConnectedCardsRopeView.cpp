/*
 * Strings a rope along a chain of cards, with one bridge for each card. Connect queues the
 * building: a bridge is added on the card before its own, then its knob flies to its card while
 * the rope behind it fades in. Bridge k owns the rope between knobs k and k + 1, so the last
 * bridge has none. Once initialized_ is set, the physics step keeps the knobs on their cards, and
 * Deactivate and Reappear take the chain down and bring it back.
 */
#include "view/effects/ConnectedCardsRopeView.h"

#include "commands/CommandBehaviour.h"
#include "commands/Curves.h"
#include "commands/extension/SceneObjectExtension.h"
#include "core/Assert.h"
#include "core/types/Sounds.h"
#include "view/effects/RopeBridge.h"

namespace Quorvel::View {

COMPONENT(ConnectedCardsRopeView, Component,
          FIELDS(segmentBlueprint_, particles_, (sortingGroup_, MayBeUnbound)))

void ConnectedCardsRopeView::OnWake() { Assert::IsNotNull(segmentBlueprint_, "segmentBlueprint"); }

void ConnectedCardsRopeView::OnPhysicsStep() {
  // While the chain is being connected FlyKnob moves the knobs; following the cards already would
  // work against the flight.
  if (!initialized_) return;
  for (std::size_t k = 0; k < bridges_.size(); ++k) {
    if (bridges_[k] && positions_[k]) bridges_[k]->UpdateKnobPosition(*positions_[k]);
  }
}

// Gives null for an index out of range or a bridge that is gone, so callers have to test the
// result.
RopeBridge* ConnectedCardsRopeView::Bridge(int k) const {
  const auto index = static_cast<std::size_t>(k);
  RopeBridge* bridge = k >= 0 && index < bridges_.size() ? bridges_[index].Get() : nullptr;
  Assert::IsNotNull(bridge, [&] { return fmt::format("knob {} of {}", k, bridges_.size()); });
  return bridge;
}

// A card that is gone is replaced by this object's own place. The index is not checked, so it must
// lie within positions_.
glm::vec3 ConnectedCardsRopeView::CardPosition(int k) const {
  const Handle<SceneObject>& card = positions_[static_cast<std::size_t>(k)];
  return card ? card->Position() : Object().Position();
}

Ref<float> ConnectedCardsRopeView::RopeAlpha(int k) {
  // Reading gives the last value set through this Ref, not the rope's real alpha. It begins at 0
  // on each call, which is why Deactivate sets 1 before it fades out.
  auto alpha = std::make_shared<float>(0);
  return Ref<float>([alpha] { return *alpha; },
                    [alpha, bridge = Handle<RopeBridge>(Bridge(k))](const float& value) {
                      *alpha = value;
                      if (bridge) bridge->SetAlpha(value);
                    });
}

// --- connecting

float ConnectedCardsRopeView::Connect(const Positions& positions, const std::vector<int>& lengths) {
  return Connect(ConnectionSegmentDuration, positions, lengths);
}
void ConnectedCardsRopeView::EditorConnect(const Positions& positions, const std::vector<int>& lengths) {
  Connect({}, positions, lengths);
}

float ConnectedCardsRopeView::Connect(std::optional<float> duration, const Positions& positions,
                                      const std::vector<int>& lengths) {
  const int count = static_cast<int>(positions.size());
  // Longer chains fly faster, down to a limit: with 0.55 s, 2 cards take 0.55 s a knob, 4 take
  // 0.35 s, and 5 would take 0.25 s but get 1/3 s.
  const float flight = duration ? std::max(*duration - SegmentDamping * static_cast<float>(count - 2),
                                           MinConnectionSegmentDuration)
                                : 0;
  bridges_.assign(positions.size(), {});
  positions_ = positions;
  connection_ = std::make_shared<CommandQueue>();
  for (int k = 0; k < count; ++k) {
    // The step runs later, so it holds its own copy of the lengths.
    connection_->Enqueue(Commands::Do([=, this] { AddBridge(k, lengths); }));
    // Deferred because FlyKnob looks up bridge k, which exists only after the step before. Knob 0
    // needs no flight: its bridge begins on its own card.
    if (k > 0) connection_->Enqueue(Commands::Defer([=, this] { return FlyKnob(k, flight); }));
  }
  connection_->Enqueue(Commands::Do([this] {
    // Set before the loop, else SetStateToHolder would only store the states again instead of
    // passing them to the bridges.
    initialized_ = true;
    for (std::size_t k = 0; k < holderActiveStates_.size(); ++k) {
      if (holderActiveStates_[k]) SetStateToHolder(static_cast<int>(k), *holderActiveStates_[k]);
    }
  }));
  RunOn(connection_, *this);
  // For 4 cards at 0.35 s this is about 1.57 s. The half second that each knob waits before its
  // flight is not counted.
  return flight * static_cast<float>(count) + DelayAfterConnection;
}

// Each bridge begins on the card before its own, and joins the rope of the one before.
void ConnectedCardsRopeView::AddBridge(int k, const std::vector<int>& lengths) {
  SceneObject& object = Extension::InstantiateNew(segmentBlueprint_, CardPosition(std::max(k - 1, 0)),
                                                  glm::identity<glm::quat>(), &Object());
  auto* bridge = object.Get<RopeBridge>();
  bridges_[static_cast<std::size_t>(k)] = bridge;
  if (!bridge) return;
  bridge->Appear();
  // The last bridge has no next card and so gets no rope points.
  if (k + 1 < static_cast<int>(positions_.size())) {
    const auto index = static_cast<std::size_t>(k);
    bridge->Init(CardPosition(k), CardPosition(k + 1),
                 index < lengths.size() ? std::optional(lengths[index]) : std::nullopt);
  }
  RopeBridge* before = k > 0 ? Bridge(k - 1) : nullptr;
  if (!before) return;
  // The earlier bridge's rope gets its second end only now, so it is enabled here, and starts
  // invisible for FlyKnob to fade it in.
  before->SetConnection(*bridge);
  before->SetEnabled(true);
  before->SetAlpha(0);
}

CommandDelegate ConnectedCardsRopeView::FlyKnob(int k, float duration) {
  RopeBridge* bridge = Bridge(k);
  if (!bridge) return Commands::None();
  const Handle<SceneObject> knob = bridge->Object();
  const auto takeSparks = [this](SceneObject* to, bool emits) {
    if (!particles_ || !to) return;
    particles_->Object().SetParent(to);
    particles_->Object().SetLocalPosition(glm::vec3(0));
    particles_->Emits = emits;
  };
  // Runs while the command is being built, so the sparks sit on the knob before the half second of
  // waiting begins.
  takeSparks(knob.Get(), !isHurried_);
  return Commands::Sequence(
      Commands::WaitForSeconds(0.5),
      Commands::Parallel(
          isHurried_ ? Commands::None() : Commands::PlayAudio(SoundEffectType::ConnectedCardsConnect),
          Commands::MoveOnCurve(knob, CardPosition(k), duration, false, Ease::InOutSin(), -2),
          Commands::ChangeTo(RopeAlpha(k - 1), 1, duration, Ease::InOutSin())),
      Commands::Do([=, this] { takeSparks(&Object(), false); }));
}

void ConnectedCardsRopeView::FinishConnection() {
  // Nothing to do when the chain is already connected or Connect was never called.
  if (initialized_ || !connection_) return;
  isHurried_ = true;  // no sounds and sparks for what is skipped
  connection_->RunToEnd();
  isHurried_ = false;
}

std::vector<int> ConnectedCardsRopeView::Lengths() const {
  std::vector<int> lengths;
  for (const Handle<RopeBridge>& bridge : bridges_) lengths.push_back(bridge ? bridge->CurrentLength() : 0);
  return lengths;
}

void ConnectedCardsRopeView::SetStateToHolder(int index, bool isActive) {
  // Kept by index until the chain is connected; a later request for the same knob replaces the
  // earlier one. Connect must have set positions_ first, or there is no place for it.
  if (!initialized_) {
    holderActiveStates_.resize(positions_.size());
    const auto place = static_cast<std::size_t>(index);
    Assert::IsTrue(place < holderActiveStates_.size(), "a knob of a connected chain");
    if (place < holderActiveStates_.size()) holderActiveStates_[place] = isActive;
  } else if (RopeBridge* bridge = Bridge(index)) {
    isActive ? bridge->Activate() : bridge->Deactivate();
  }
}

// --- taking down and bringing back

CommandDelegate ConnectedCardsRopeView::Deactivate(int i, bool isReversed) {
  // Happens at the call, not when the returned command runs: the lookups below need all bridges in
  // place.
  FinishConnection();
  const int count = static_cast<int>(bridges_.size());
  const int first = isReversed ? count - 1 : 0, last = isReversed ? 0 : count - 1;
  const int next = isReversed ? i - 1 : i + 1, rope = isReversed ? i : i - 1;
  const auto disappear = [this](int k) {
    return Commands::DelayedAction(0.2, [bridge = Handle<RopeBridge>(Bridge(k))] {
      if (bridge) bridge->Disappear();
    });
  };
  CommandList parts;
  // With 3 cards from the front, card 0 removes knob 0, card 1 removes knobs 1 and 2 and fades
  // rope 0, and card 2 fades rope 1 and switches the object off. Reversed, card 2 removes knob 2,
  // card 1 removes knobs 1 and 0 and fades rope 1, and card 0 fades rope 0.
  if (i != last) parts.push_back(disappear(i));
  if (i != last && next == last) parts.push_back(disappear(last));
  if (i != first) {
    const Ref<float> alpha = RopeAlpha(rope);
    parts.push_back(Commands::Sequence(Commands::Do([=] { alpha.SetValue(1); }),
                                       Commands::ChangeTo(alpha, 0, 0.4, Ease::InOutSin())));
  }
  return Commands::Sequence(Commands::Parallel(std::move(parts)),
                            i == last ? Commands::SetActive(&Object(), false) : Commands::None());
}

void ConnectedCardsRopeView::Reappear(float delay) {
  FinishConnection();
  for (const Handle<RopeBridge>& bridge : bridges_) {
    if (bridge) bridge->ResetPhysics();
  }
  Object().SetActive(true);
  auto queue = std::make_shared<CommandQueue>();
  queue->Enqueue(Commands::WaitForSecondsSafe(delay));
  CommandList ropes;
  for (int k = 0; k < static_cast<int>(bridges_.size()); ++k) {
    queue->Enqueue(Commands::Do([=, this] {
      if (RopeBridge* bridge = Bridge(k)) bridge->Appear();
    }));
    if (k == 0) continue;
    const Ref<float> alpha = RopeAlpha(k - 1);
    // Hides the rope at once, so that it does not show during the delay; the fade sets 0 again
    // when it starts.
    alpha.SetValue(0);
    ropes.push_back(Commands::Sequence(Commands::Do([=] { alpha.SetValue(0); }),
                                       Commands::ChangeTo(alpha, 1, 0.5, Ease::InOutSin())));
  }
  // All knobs appear first, then the ropes fade in together.
  queue->Enqueue(Commands::Parallel(std::move(ropes)));
  RunOn(queue, *this);
}

void ConnectedCardsRopeView::SetSortingLayer(const std::string& name, int order) {
  if (sortingGroup_) sortingGroup_->SetSorting({name, order});
}

}  // namespace Quorvel::View
