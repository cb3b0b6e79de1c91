/*
 * Turns the JSON document of an animation controller into a Controller. Control goes down from
 * Read through parameters, layers and states to tracks, keys and calls, and the steps fill the
 * objects their callers hand in. Parameters come first, because changes and speeds look them up by
 * name; within a layer, the states are read before the links between them. A mistake goes into the
 * shared list of problems with its place in the document, and reading goes on without the part
 * that can't be used.
 */
#include "engine/animation/ControllerReader.h"

#include "base/Contains.h"
#include "base/Curve.h"
#include "base/Records.h"

namespace Quorvel {
namespace {

// Times in a state with "frames" are multiplied by this to get seconds: 30 becomes 0.5.
constexpr double frame = 1.0 / 60;

// The top of the document has an empty place, so its keys get no leading dot: "go" stays "go",
// while "layers" and "Face" give "layers.Face".
std::string Within(const std::string& place, std::string_view key) {
  return place.empty() ? std::string(key) : fmt::format("{}.{}", place, key);
}

// Fills the numbers of a key; 0 when the value is none or a list of them.
int ReadNumbers(const Json& value, std::array<float, 4>& numbers) {
  if (value.IsNumber() || value.IsBool()) {
    // A single number fills all four channels, so it fits a track whose other keys are wider: 1
    // beside [0, 0, 0] counts as 1, 1, 1.
    numbers.fill(value.IsBool() ? static_cast<float>(value.Bool()) : static_cast<float>(value.Double()));
    return 1;
  }
  // The upper limit keeps the index within the four numbers. An empty list, a longer one or one
  // with a text in it ends at the 0 below.
  if (value.IsList() && value.Size() >= 1 && value.Size() <= 4 &&
      std::ranges::all_of(value.Items(), &Json::IsNumber)) {
    for (std::size_t i = 0; i < value.Size(); ++i) numbers[i] = static_cast<float>(value.Items()[i].Double());
    return static_cast<int>(value.Size());
  }
  if (const auto color = value.IsText() ? Color::From(value.Text()) : std::nullopt) {
    numbers = {color->R, color->G, color->B, color->A};
    return 4;
  }
  return 0;
}

// The same smooth way through the keys as a Curve takes.
void TakeSlopes(ClipTrack& track) {
  // Each channel goes through a Curve of its own as [time, value] or [time, value, in, out], so
  // slopes from the document take part in it as given.
  for (std::size_t channel = 0; channel < 4; ++channel) {
    Json keys = Json::MakeList();
    for (const ClipKey& key : track.Keys) {
      Json item(Json::List{key.Time, key.Value[channel]});
      if (key.HasSlopes) {
        item.Add(key.SlopeIn[channel]);
        item.Add(key.SlopeOut[channel]);
      }
      keys.Add(std::move(item));
    }
    const Curve curve = FromJson<Curve>(keys);
    // Bounded by both lists, in case the Curve holds fewer keys than the track.
    for (std::size_t i = 0; i < std::min(track.Keys.size(), curve.Keys().size()); ++i) {
      track.Keys[i].SlopeIn[channel] = curve.Keys()[i].SlopeIn;
      track.Keys[i].SlopeOut[channel] = curve.Keys()[i].SlopeOut;
    }
  }
}

}  // namespace

// With the name "hero" and the place "states.Run" a problem reads "clips/hero: states.Run:
// reason"; an empty place drops the second colon.
void ControllerReader::Refuse(const std::string& place, std::string_view reason) {
  problems_.push_back(fmt::format("clips/{}: {}{}{}", name_, place, place.empty() ? "" : ": ", reason));
}

// An unknown key is reported but stops nothing, so a misspelt "lop" shows up instead of being
// passed over in silence.
void ControllerReader::CheckKeys(const Json& json, const std::string& place,
                                 std::initializer_list<std::string_view> known) {
  for (const JsonMember& member : json.Members()) {
    if (!Contains(known, member.Key)) {
      Refuse(Within(place, member.Key), "means nothing here");
    }
  }
}

// Gives an index, or -1. It stays right when ReadChanges appends parameters, where a pointer into
// the vector might not.
int ControllerReader::FindParameter(std::string_view name) const {
  const auto found = std::ranges::find(controller_.Parameters, name, &Controller::Parameter::Name);
  return found == controller_.Parameters.end() ? -1
                                               : static_cast<int>(found - controller_.Parameters.begin());
}

// Needs the states of the layer to be in place already. Gives -1 after reporting an unknown name,
// so callers must allow for it.
int ControllerReader::FindState(const ClipLayer& layer, const Json& name, const std::string& place) {
  const int state = layer.Find(name.Text());
  if (state < 0) Refuse(place, fmt::format("there is no state \"{}\"", name.Text()));
  return state;
}

// Moves the controller out at the end, so a reader is good for one document.
ControllerRef ControllerReader::Read(const Json& document) {
  controller_.Name = name_;
  CheckKeys(document, "", {"start", "parameters", "go", "states", "layers"});
  ReadParameters(document["parameters"]);
  // The document is itself the first layer, with its "start", "go" and "states" at the top. The
  // reference into Layers holds because ReadLayer adds no layers.
  ReadLayer(document, "", controller_.Layers.emplace_back());
  for (const JsonMember& member : document["layers"].Members()) {
    const std::string place = Within("layers", member.Key);
    CheckKeys(member.Value, place, {"start", "go", "states"});
    controller_.Layers.emplace_back().Name = member.Key;
    ReadLayer(member.Value, place, controller_.Layers.back());
  }
  return std::make_shared<const Controller>(std::move(controller_));
}

// The kind of a parameter follows from its default: false makes a Bool, 1.5 a Float. The text
// "trigger" leaves the kind a new parameter starts with. One with a wrong value is reported but
// stays in the list, so its name can still be found.
void ControllerReader::ReadParameters(const Json& json) {
  for (const auto& [name, value] : json.Members()) {
    Controller::Parameter& parameter = controller_.Parameters.emplace_back(name);
    if (value.IsBool()) {
      parameter.Kind = Controller::ParameterKind::Bool;
      parameter.Default = value.Bool();
    } else if (value.IsNumber()) {
      parameter.Kind = Controller::ParameterKind::Float;
      parameter.Default = static_cast<float>(value.Double());
    } else if (value.Text() != "trigger") {
      Refuse(Within("parameters", name), "expected true, false, a number or \"trigger\"");
    }
  }
}

// Goes over the states twice: first to create them, then to link them, so that "next" and "go" may
// name a state further down.
void ControllerReader::ReadLayer(const Json& json, const std::string& place, ClipLayer& layer) {
  const std::string states = Within(place, "states");
  if (json["states"].Size() == 0) Refuse(states, "expected at least one state");
  for (const auto& [name, value] : json["states"].Members()) {
    ClipState& state = layer.States.emplace_back();
    state.Name = name;
    state.NameHash = HashName(name);
    ReadState(value, Within(states, name), state);
  }
  // Keeps at least one state in the layer, so that index 0, the fallback for "start", exists.
  if (layer.States.empty()) layer.States.emplace_back().Name = "Empty";
  // Counts along with the members, which come in the same order as in the first pass.
  std::size_t i = 0;
  for (const auto& [name, value] : json["states"].Members()) {
    ClipState& state = layer.States[i++];
    const std::string at = Within(states, name);
    if (const Json* next = value.Find("next")) state.Next = FindState(layer, *next, Within(at, "next"));
    state.Changes = ReadChanges(value["go"], Within(at, "go"), layer);
  }
  layer.Changes = ReadChanges(json["go"], Within(place, "go"), layer);
  if (const Json* start = json.Find("start")) {
    // An unknown start gives -1, which becomes the first state.
    layer.Start = std::max(0, FindState(layer, *start, Within(place, "start")));
  }
}

// Takes two forms: a list such as ["Run"], where the name is both parameter and state, or members
// such as {"!Grounded": "Fall"}, which go to Fall when Grounded is false.
std::vector<StateChange> ControllerReader::ReadChanges(const Json& json, const std::string& place,
                                                       const ClipLayer& layer) {
  std::vector<StateChange> changes;
  const auto add = [&](std::string_view name, const Json& to) {
    StateChange change;
    change.Wanted = !name.starts_with('!');
    if (!change.Wanted) name.remove_prefix(1);
    change.Parameter = FindParameter(name);
    // A name that "parameters" doesn't list becomes a new parameter here, so controller_ can grow
    // while layers are read.
    if (change.Parameter < 0) {
      change.Parameter = static_cast<int>(controller_.Parameters.size());
      controller_.Parameters.emplace_back(std::string(name));
    }
    const Controller::ParameterKind kind =
        controller_.Parameters[static_cast<std::size_t>(change.Parameter)].Kind;
    // A number is neither true nor false, and a trigger has no false to wait for, so "!Jump" is
    // refused if Jump is a trigger.
    if (kind == Controller::ParameterKind::Float ||
        (!change.Wanted && kind == Controller::ParameterKind::Trigger)) {
      Refuse(Within(place, name), "is no parameter that can be true or false");
      return;
    }
    change.To = FindState(layer, to, Within(place, name));
    // A change to an unknown state is left out, so the kept ones have a valid index.
    if (change.To >= 0) changes.push_back(change);
  };
  for (const Json& name : json.Items()) add(name.Text(), name);
  for (const auto& [name, to] : json.Members()) add(name, to);
  return changes;
}

// Tracks and calls are read before the length, because the last of them sets it when the state
// gives none.
void ControllerReader::ReadState(const Json& json, const std::string& place, ClipState& state) {
  CheckKeys(json, place, {"seconds", "frames", "loop", "speed", "blend", "next", "go", "move", "calls"});
  // Its presence switches the unit for the whole state: keys, calls and "blend" count in frames,
  // too.
  const Json* frames = json.Find("frames");
  const double timeUnit = frames ? frame : 1;
  ReadTracks(json["move"], Within(place, "move"), timeUnit, state);
  ReadCalls(json["calls"], Within(place, "calls"), timeUnit, state);
  for (const ClipTrack& track : state.Tracks) {
    // The last key is the latest, as ReadKeys refuses keys out of order, and a kept track has at
    // least one.
    state.Length = std::max(state.Length, static_cast<double>(track.Keys.back().Time));
  }
  // ReadCalls has sorted them, so the last call is the latest.
  if (!state.Calls.empty()) state.Length = std::max(state.Length, state.Calls.back().Time);
  // "frames" wins when "seconds" is there as well.
  if (const Json* length = frames ? frames : json.Find("seconds")) {
    const double wanted = length->Double() * timeUnit;
    // The margin absorbs rounding, as key times are floats: frame 6 is stored as about
    // 0.1000000015, a little behind an end at 0.1. A length that is too short is reported but
    // still counts.
    if (wanted < state.Length - 1e-6) Refuse(place, "has keys or calls behind its end");
    state.Length = wanted;
  }
  state.IsLooping = json["loop"].Bool();
  // Without a length there is nothing to repeat, so the state goes on as one that plays once.
  if (state.IsLooping && state.Length <= 0) {
    Refuse(place, "loops, but has no length");
    state.IsLooping = false;
  }
  state.Blend = json["blend"].Double() * timeUnit;
  if (const Json& speed = json["speed"]; speed.IsText()) {
    // Runs before the "go" of this layer is read, so a parameter that first appears there is not
    // found yet.
    state.SpeedParameter = FindParameter(speed.Text());
    if (state.SpeedParameter < 0) {
      Refuse(Within(place, "speed"), fmt::format("there is no parameter \"{}\"", speed.Text()));
    }
  } else {
    state.Speed = speed.Double(1);
  }
}

void ControllerReader::ReadTracks(const Json& json, const std::string& place, double timeUnit,
                                  ClipState& state) {
  for (const auto& [path, properties] : json.Members()) {
    for (const auto& [property, keys] : properties.Members()) {
      ClipTrack track{.Path = path, .Property = property};
      // Built before the marks are cut off, so problems show the names as the document spells
      // them.
      track.Place = fmt::format("clips/{}: {}.{}.{}", name_, place, path, property);
      // "Arm?" becomes the path "Arm" of a part that may be missing.
      if (track.Path.ends_with('?')) {
        track.Path.pop_back();
        track.MayBeMissing = true;
      }
      // "x+" becomes an Offset on "x", and "x*" a Factor.
      if (track.Property.ends_with('+') || track.Property.ends_with('*')) {
        track.How = track.Property.back() == '+' ? ClipTrack::Mode::Offset : ClipTrack::Mode::Factor;
        track.Property.pop_back();
      }
      if (ReadKeys(keys, timeUnit, track)) state.Tracks.push_back(std::move(track));
    }
  }
}

// One value, or a list of [time, value], [time, value, ease], [time, value, slope in, slope out].
bool ControllerReader::ReadKeys(const Json& json, double timeUnit, ClipTrack& track) {
  // Returns false so that a check can report and leave in one statement. ReadTracks then drops the
  // whole track, not just the key.
  const auto refuse = [&](std::size_t key, std::string_view reason) {
    problems_.push_back(fmt::format("{}[{}]: {}", track.Place, key, reason));
    return false;
  };
  // The first item decides: [1, 0.5] is one value with two channels, [[0, 1], [2, 5]] is two keys.
  // One value becomes a key at time 0.
  const bool isOneValue = !json.IsList() || json.Size() == 0 || !json.Items()[0].IsList();
  const Json::List keys = isOneValue ? Json::List{Json(Json::List{0, json})} : json.Items();
  // -1 until a key brings a value, 0 once one isn't numeric, else the widest count so far.
  int channels = -1;
  for (std::size_t i = 0; i < keys.size(); ++i) {
    const Json::List& parts = keys[i].Items();
    if (parts.size() < 2 || !parts[0].IsNumber()) return refuse(i, "expected [time, value]");
    ClipKey key;
    key.Time = static_cast<float>(parts[0].Double() * timeUnit);
    // Equal times pass; only a step back is refused.
    if (!track.Keys.empty() && key.Time < track.Keys.back().Time) return refuse(i, "is out of order");
    key.IsCurrent = parts[1].Text() == "current";
    if (!key.IsCurrent) {
      const int size = ReadNumbers(parts[1], key.Value);
      // Once 0, the track stays 0: "red" reads as a colour with 4 channels, but a later "door"
      // turns the whole track into plain values.
      const bool isOther = channels == 0 || size == 0;  // some names are those of colours, too
      if (channels > 0 && size == 0 && !parts[1].IsText()) return refuse(i, "expected numbers");
      channels = isOther ? 0 : std::max(channels, size);
      // Kept for numbers, too, since a later key may still show that the track isn't numeric.
      key.Other = parts[1];
    }
    key.Holds = parts[1].IsBool();
    // "step" is no ease that ClipEase knows, so it sets Holds and leaves Arrival empty.
    if (parts.size() > 2 && parts[2].IsText()) {
      key.Holds = key.Holds || parts[2].Text() == "step";
      key.Arrival = ClipEase::Find(parts[2].Text());
      if (!key.Arrival && parts[2].Text() != "step") {
        return refuse(i, fmt::format("there is no ease \"{}\"", parts[2].Text()));
      }
    } else if (parts.size() > 2) {
      key.HasSlopes = true;
      // Slopes are given per unit of time and stored per second: 0.1 per frame becomes 6. With a
      // single slope, the last part is the same one, so it serves both sides.
      key.SlopeIn.fill(static_cast<float>(parts[2].Double() / timeUnit));
      key.SlopeOut.fill(static_cast<float>(parts.back().Double() / timeUnit));
    }
    track.Keys.push_back(std::move(key));
  }
  // A track made only of "current" keys never says where to go.
  if (channels < 0) return refuse(0, "has no value of its own");
  track.Channels = channels;
  // Waits for the last key, as only then is it certain that the track is numeric.
  if (channels > 0) TakeSlopes(track);
  return true;
}

// A malformed call is reported and skipped; the others stay.
void ControllerReader::ReadCalls(const Json& json, const std::string& place, double timeUnit,
                                 ClipState& state) {
  for (std::size_t i = 0; i < json.Items().size(); ++i) {
    const Json::List& parts = json.Items()[i].Items();
    const std::string at = fmt::format("{}[{}]", place, i);
    if (parts.size() < 2 || parts.size() > 3 || !parts[0].IsNumber() || !parts[1].IsText()) {
      Refuse(at, "expected [time, method] or [time, method, argument]");
      continue;
    }
    state.Calls.push_back({.Time = parts[0].Double() * timeUnit,
                           .Method = parts[1].Text(),
                           .Argument = parts.size() > 2 ? parts[2] : Json(),
                           .Place = fmt::format("clips/{}: {}", name_, at)});
  }
  // Stable, so calls at the same time keep their order in the document. ReadState relies on the
  // last one being the latest.
  std::ranges::stable_sort(state.Calls, {}, &ClipCall::Time);
}

}  // namespace Quorvel
