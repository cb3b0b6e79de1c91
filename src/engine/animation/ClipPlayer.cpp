/*
 * Moves the clips of several layers through time and writes what they drive into objects and
 * components. Play picks a layer's state and notes where its properties stand, Advance moves the
 * time and collects the calls that are due, and Write works out all layers before it stores
 * anything. The layers share slots_: Evaluate fills Value and Driven, or Other, with a later layer
 * going over an earlier one, and Store or StoreOther carries the result to the object. What a
 * state no longer drives goes back to the template's value through GiveBack and the layer's
 * Leaves.
 */
#include "engine/animation/ClipPlayer.h"

#include "base/Records.h"

namespace Quorvel {
namespace {

constexpr double almostNothing = 1e-7;   // frames add up to a length only nearly
constexpr int mostRoundsInAStep = 1000;  // a speed may be anything, endless included

// Where the keys are at `time`. `current` is the value from before the clip, as a key would write it.
void Follow(const ClipTrack& track, float time, const std::array<float, 4>& current,
            std::array<float, 4>& value) {
  // Needs at least one key, in ascending order of Time. The search ends on the first key behind
  // `time`, so of several keys at one time the last counts, and `length` below is never 0.
  const std::vector<ClipKey>& keys = track.Keys;
  std::size_t next = 0;
  while (next < keys.size() && keys[next].Time <= time) ++next;
  const ClipKey& a = keys[next == 0 ? 0 : next - 1];
  const auto valueOf = [&](const ClipKey& key) -> const std::array<float, 4>& {
    return key.IsCurrent ? current : key.Value;
  };
  // Before the first key its value holds, and behind the last key the last one's: the curve is not
  // carried on past its ends.
  if (next == 0 || next == keys.size() || a.Holds) {
    value = valueOf(a);
    return;
  }
  const ClipKey& b = keys[next];
  const std::array<float, 4>&from = valueOf(a), &to = valueOf(b);
  const float length = b.Time - a.Time, t = (time - a.Time) / length;
  if (b.Arrival) {
    const float part = (*b.Arrival)(t);
    for (std::size_t i = 0; i < 4; ++i) value[i] = from[i] + (to[i] - from[i]) * part;
    return;
  }
  // A cubic Hermite curve. Slopes are per second, so `length` scales them to a t from 0 to 1. Next
  // to a key that takes the current value they are dropped, and the curve leaves and arrives
  // level: from 0 to 10 it is at 1.5625 when t is 0.25.
  const float t2 = t * t, t3 = t2 * t, slopes = a.IsCurrent || b.IsCurrent ? 0 : length;
  for (std::size_t i = 0; i < 4; ++i) {
    value[i] = (2 * t3 - 3 * t2 + 1) * from[i] + (3 * t2 - 2 * t3) * to[i] +
               slopes * ((t3 - 2 * t2 + t) * a.SlopeOut[i] + (t3 - t2) * b.SlopeIn[i]);
  }
}

}  // namespace

// Returns four numbers whatever the slot's size, with 0 in the unused ones. When the object is
// gone, or the Owner of an Address is, the result is all zeros and the address is not touched.
std::array<float, 4> ClipPlayer::Read(const Slot& slot) {
  std::array<float, 4> value{};
  const auto take = [&](const glm::vec3& vector) { value = {vector.x, vector.y, vector.z, 0}; };
  const SceneObject* object = slot.Object.Get();
  if (!object || (slot.Address && !slot.Owner)) return value;
  switch (slot.What) {
    case Kind::Position:
      take(object->LocalPosition());
      break;
    case Kind::Angles:
      // While the object still has the turn that Store gave it, the angles of that moment count. A
      // turn set by other code fails the comparison and is read afresh.
      take(object->LocalRotation() == slot.WrittenTurn ? slot.WrittenAngles : object->LocalEulerAngles());
      break;
    case Kind::Scale:
      take(object->LocalScale());
      break;
    case Kind::Active:
      value[0] = object->ActiveSelf();
      break;
    case Kind::Enabled:
      value[0] = slot.Owner && slot.Owner->Enabled();
      break;
    case Kind::Floats:
      std::copy_n(static_cast<const float*>(slot.Address), slot.Size, value.begin());
      break;
    case Kind::Double:
      value[0] = static_cast<float>(*static_cast<const double*>(slot.Address));
      break;
    case Kind::Turn:
      take(ToEulerAngles(*static_cast<const glm::quat*>(slot.Address)));
      break;
    case Kind::Other:
      if (slot.IsWhole) {
        const Json number = WriteValue(*slot.Type, slot.Address, {});
        value[0] = number.IsBool() ? number.Bool() : static_cast<float>(number.Double());
      }
      break;
  }
  return value;
}

void ClipPlayer::Store(Slot& slot) {
  // The marks are cleared even when the object is gone, and before a setter can run code that
  // marks the slot anew.
  const std::uint8_t driven = std::exchange(slot.Driven, std::uint8_t(0));
  SceneObject* object = slot.Object.Get();
  if (!object || (slot.What != Kind::Position && slot.What != Kind::Angles && slot.What != Kind::Scale &&
                  slot.What != Kind::Active && !slot.Owner)) {
    return;
  }
  // Channels that no clip drove keep what the object has now: with only y of a position driven,
  // Driven is 1 << 1 = 2, and x and z go back as they were read.
  const std::array<float, 4> old = Read(slot);
  std::array<float, 4> value = old;
  for (std::size_t i = 0; i < slot.Size; ++i) {
    if (driven & (1 << i)) value[i] = slot.Value[i];
  }
  if (value == old) return;
  const glm::vec3 vector(value[0], value[1], value[2]);
  switch (slot.What) {
    case Kind::Position:
      return object->SetLocalPosition(vector);
    case Kind::Angles:
      slot.WrittenAngles = vector;
      slot.WrittenTurn = FromEulerAngles(vector);
      return object->SetLocalRotation(slot.WrittenTurn);
    case Kind::Scale:
      return object->SetLocalScale(vector);
    case Kind::Active:
      // A number between two keys becomes a switch at the half: 0.49 is off, 0.5 is on.
      return object->SetActive(value[0] >= 0.5f);
    case Kind::Enabled:
      return slot.Owner->SetEnabled(value[0] >= 0.5f);
    case Kind::Floats:
      std::copy_n(value.begin(), slot.Size, static_cast<float*>(slot.Address));
      break;
    case Kind::Double:
      *static_cast<double*>(slot.Address) = value[0];
      break;
    case Kind::Turn:
      *static_cast<glm::quat*>(slot.Address) = FromEulerAngles(vector);
      break;
    case Kind::Other:
      // Whole numbers are rounded, halves away from 0, so 2.5 becomes 3. Going through Json lets
      // ReadValue write the field by its Type.
      return StoreOther(
          slot, slot.Type->Kind == ValueKind::Bool ? Json(value[0] >= 0.5f) : Json(std::llround(value[0])));
  }
  object->GetEngine().MarkChanged();
}

void ClipPlayer::StoreOther(Slot& slot, const Json& value) {
  if (!slot.Owner) return;
  Reading reading;
  ReadValue(*slot.Type, slot.Address, value, reading);
  slot.Object->GetEngine().MarkChanged();
}

// Goes by the states that the layers have at this moment, so Play must set the new State before it
// asks. A binding with First 1 and Count 2 covers channels 1 and 2.
bool ClipPlayer::IsDriven(std::uint16_t slot, int channel) const {
  for (std::size_t layer = 0; layer < layers_.size(); ++layer) {
    if (layers_[layer].State < 0) continue;
    for (const Binding& binding : BoundOf(layer).Bindings) {
      if (binding.Slot == slot && channel >= binding.First && channel < binding.First + binding.Count) {
        return true;
      }
    }
  }
  return false;
}

// To the template's value: in the course of the layer's blend, or at once.
void ClipPlayer::GiveBack(std::uint16_t place, int channel, Layer& layer) {
  if (IsDriven(place, channel)) return;
  Slot& slot = slots_[place];
  // A clip may switch its own object off, which ends it: that must not switch the object on again.
  if (slot.What == Kind::Active && slot.Object.Get() == root_.Get()) return;
  // A text or a name cannot be blended, so its default is simply due at the next Write.
  if (slot.What == Kind::Other && !slot.IsWhole) {
    slot.Other = &slot.OtherDefault;
  } else if (layer.Blend > 0 && slot.IsGradual()) {
    // Taken from the object and not from Value, so that the way back begins at what is there now.
    const float from = Read(slot)[static_cast<std::size_t>(channel)];
    layer.Leaves.push_back({place, static_cast<std::uint8_t>(channel), from});
  } else {
    slot.Value[static_cast<std::size_t>(channel)] = slot.Default[static_cast<std::size_t>(channel)];
    slot.Driven |= static_cast<std::uint8_t>(1 << channel);
  }
}

void ClipPlayer::BeginState(std::size_t place) {
  Layer& layer = layers_[place];
  const std::vector<Binding>& bindings = BoundOf(place).Bindings;
  layer.Start.resize(bindings.size());
  for (std::size_t i = 0; i < bindings.size(); ++i) {
    const Binding& binding = bindings[i];
    Slot& slot = slots_[binding.Slot];
    // Forgets the key written last, so that a restarted clip stores its first key again although
    // it is the very same one.
    slot.OtherWritten = nullptr;
    layer.Start[i] = Read(slot);
    if (slot.What != Kind::Angles && slot.What != Kind::Turn) continue;
    // Angles read as 0 to 360: come from whichever side is nearer.
    const auto first = std::ranges::find(binding.Track->Keys, false, &ClipKey::IsCurrent);
    // Takes off whole turns so that the start lies within 180 degrees of the goal. From 350 to 10,
    // round(340 / 360) is 1 and the start becomes -10: the object turns on by 20 instead of back
    // by 340.
    for (std::size_t c = binding.First; c < std::size_t(binding.First + binding.Count); ++c) {
      float goal = binding.Track->Channels == 1 ? first->Value[0] : first->Value[c - binding.First];
      if (binding.Track->How != ClipTrack::Mode::Value) goal += slot.Default[c];
      layer.Start[i][c] -= 360 * std::round((layer.Start[i][c] - goal) / 360);
    }
  }
}

void ClipPlayer::Play(int place, int state, double time, double blend, bool isLooping) {
  const auto index = static_cast<std::size_t>(place);
  Layer& layer = layers_[index];
  // Changed before anything is given back, since IsDriven must already see the new clip: what both
  // clips drive then passes to it without a detour to the default.
  const int old = std::exchange(layer.State, state);
  const std::vector<Leaving> leaves = std::exchange(layer.Leaves, {});
  layer.IsLooping = isLooping;
  layer.IsFresh = true;
  layer.Time = time;
  // -1 lies before the calls at 0, so those are still due. Starting at 0.5 leaves out all calls up
  // to and including 0.5.
  layer.CalledUpTo = time > 0 ? time : -1;
  layer.Blend = blend;
  layer.Blended = 0;
  // Properties still on their way back set out again from where they are now, over the new blend.
  for (const Leaving& leaving : leaves) GiveBack(leaving.Slot, leaving.Channel, layer);
  if (old >= 0) {
    // BoundOf would already give the new state here, so the old one is looked up directly.
    for (const Binding& binding : bound_[layer.Source][static_cast<std::size_t>(old)].Bindings) {
      for (int c = binding.First; c < binding.First + binding.Count; ++c) GiveBack(binding.Slot, c, layer);
    }
  }
  // Reads the start values while the object still shows the old clip; the Write below changes
  // them.
  if (state >= 0) BeginState(index);
  isResting_ = false;
  Write();
}

// Without a blend the defaults are written within this call, as far as GiveBack allows it.
void ClipPlayer::Stop(int layer) { Play(layer, -1, 0, 0, false); }

void ClipPlayer::SetTime(int layer, double time) {
  Layer& at = layers_[static_cast<std::size_t>(layer)];
  at.Time = time;
  at.CalledUpTo = time > 0 ? time : -1;
  // Without this a resting player would ignore the new time, as Write returns at once while it
  // rests.
  isResting_ = false;
}

bool ClipPlayer::IsBlending(int layer) const {
  const Layer& at = layers_[static_cast<std::size_t>(layer)];
  return at.Blended < at.Blend;
}

double ClipPlayer::Advance(int place, double deltaTime, std::vector<ClipMethod>& calls) {
  Layer& layer = layers_[static_cast<std::size_t>(place)];
  if (layer.State < 0) return -1;
  const double length = StateOf(static_cast<std::size_t>(place), layer.State).Length;
  const auto callUpTo = [&](double time) {
    for (const ClipMethod& method : BoundOf(static_cast<std::size_t>(place)).Calls) {
      const double at = method.Call->Time;
      // The span leaves out its start and includes its end, so two steps that meet at a call do
      // not both collect it. The tolerance lets a call at a clip's end through when the added
      // frames fall just short.
      if (at > layer.CalledUpTo + almostNothing && at <= time + almostNothing) calls.push_back(method);
    }
    layer.CalledUpTo = time;
  };
  layer.IsFresh = false;
  layer.Time += deltaTime;
  layer.Blended += deltaTime;
  if (layer.IsLooping && length > 0) {
    // With a length of 1, a time of 0.9 and a step of 0.3, one round collects up to 1 and leaves
    // 0.2. Going back to -1 makes the calls at 0 due again.
    for (int round = 0; round < mostRoundsInAStep && layer.Time >= length - almostNothing; ++round) {
      callUpTo(length);
      layer.Time = std::max(0.0, layer.Time - length);
      layer.CalledUpTo = -1;
    }
    // For a time that the rounds could not bring below the length, such as infinity. The negated
    // comparison catches NaN too.
    if (!(layer.Time < length)) layer.Time = 0;
    callUpTo(layer.Time);
    return -1;
  }
  // At 0.95 of a clip of length 1, a step of 0.1 returns about 0.05. Time stays at the length, so
  // a further step returns its whole deltaTime but collects no call again.
  const double behind = layer.Time - length;
  layer.Time = std::min(layer.Time, length);
  callUpTo(layer.Time);
  return behind < -almostNothing ? -1 : std::max(0.0, behind);
}

void ClipPlayer::Evaluate(std::size_t place) {
  Layer& layer = layers_[place];
  // A Blend of 0 takes the first branch, which avoids 0 / 0. The share then eases in and out: a
  // quarter of the time gives 0.15625, half gives 0.5.
  const float blended = layer.Blended >= layer.Blend ? 1 : static_cast<float>(layer.Blended / layer.Blend);
  const float share = blended * blended * (3 - 2 * blended);
  for (const Leaving& leaving : layer.Leaves) {
    Slot& slot = slots_[leaving.Slot];
    slot.Value[leaving.Channel] = leaving.From + (slot.Default[leaving.Channel] - leaving.From) * share;
    slot.Driven |= static_cast<std::uint8_t>(1 << leaving.Channel);
  }
  if (share >= 1) layer.Leaves.clear();
  if (layer.State < 0) return;

  const std::vector<Binding>& bindings = BoundOf(place).Bindings;
  for (std::size_t i = 0; i < bindings.size(); ++i) {
    const Binding& binding = bindings[i];
    const ClipTrack& track = *binding.Track;
    Slot& slot = slots_[binding.Slot];
    if (slot.What == Kind::Other && !slot.IsWhole) {
      // The last key at or before the time, or the first when none is reached yet. Only its
      // address is noted, for Write to compare.
      auto key = std::ranges::upper_bound(track.Keys, static_cast<float>(layer.Time), {}, &ClipKey::Time);
      if (key != track.Keys.begin()) --key;
      if (!key->IsCurrent) slot.Other = &key->Other;
      continue;
    }
    const std::array<float, 4>& start = layer.Start[i];
    std::array<float, 4> current{}, value{};
    for (std::size_t c = 0; c < binding.Count; ++c) {
      const float from = start[binding.First + c], given = slot.Default[binding.First + c];
      // Puts the start into the track's own terms, so that the steps after Follow lead back to it:
      // from 7 with a default of 5 an Offset is 2, and 2 + 5 is 7 again. A default of 0 stays 0
      // under any factor, so 1 replaces the division.
      current[c] = track.How == ClipTrack::Mode::Offset   ? from - given
                   : track.How == ClipTrack::Mode::Factor ? (given == 0 ? 1 : from / given)
                                                          : from;
    }
    Follow(track, static_cast<float>(layer.Time), current, value);
    for (std::size_t c = 0; c < binding.Count; ++c) {
      const std::size_t channel = binding.First + c;
      const float given = slot.Default[channel];
      float goal = value[c];
      if (track.How == ClipTrack::Mode::Offset) goal += given;
      if (track.How == ClipTrack::Mode::Factor) goal *= given;
      // The goal itself moves on during the blend. Switches and whole numbers take it at once.
      if (share < 1 && slot.IsGradual()) goal = start[channel] + (goal - start[channel]) * share;
      slot.Value[channel] = goal;
      slot.Driven |= static_cast<std::uint8_t>(1 << channel);
    }
  }
}

void ClipPlayer::Write() {
  if (isResting_) return;
  bool isMoving = false;
  for (std::size_t i = 0; i < layers_.size(); ++i) {
    Evaluate(i);
    const Layer& layer = layers_[i];
    // A fresh clip counts as moving even when it starts at its end, so the player does not rest
    // before Advance has gone over it.
    isMoving = isMoving || layer.Blended < layer.Blend || (layer.State >= 0 && layer.IsFresh) ||
               (layer.State >= 0 && (layer.IsLooping || layer.Time < StateOf(i, layer.State).Length));
  }
  // Set before anything is stored, or it would overwrite what a Play called from there has
  // decided.
  isResting_ = !isMoving;
  // Switching things on and off may run any code, this player's own included: nothing of the layers is used
  // from here on.
  for (std::size_t i = 0; i < slots_.size(); ++i) {
    // Compared by address, not by content: a key is stored once however many frames it lasts.
    if (const Json* other = std::exchange(slots_[i].Other, nullptr);
        other && other != slots_[i].OtherWritten) {
      slots_[i].OtherWritten = other;
      StoreOther(slots_[i], *other);
    } else if (slots_[i].Driven) {
      Store(slots_[i]);
    }
  }
}

// Covers all slots without asking IsDriven, and leaves the layers as they are: they keep their
// states and times.
void ClipPlayer::WriteDefaults() {
  for (std::size_t i = 0; i < slots_.size(); ++i) {
    Slot& slot = slots_[i];
    if (slot.What == Kind::Other && !slot.IsWhole) {
      StoreOther(slot, slot.OtherDefault);
      continue;
    }
    slot.Value = slot.Default;
    // Marks all channels: a Size of 3 gives 8 - 1 = 7, three bits set.
    slot.Driven = static_cast<std::uint8_t>((1 << slot.Size) - 1);
    Store(slot);
  }
}

}  // namespace Quorvel
