/*
 * Declares the reader that builds a Controller in a member, level by level, and collects problems
 * in a list of the caller's.
 */
#pragma once

#include "engine/animation/Controller.h"

namespace Quorvel {

// Turns a merged document into a controller.
class ControllerReader {
 public:
  // Keeps a reference to the list, so the list must outlive the reader.
  ControllerReader(std::string name, std::vector<std::string>& problems)
      : name_(std::move(name)), problems_(problems) {}
  ControllerRef Read(const Json& document);

 private:
  void ReadParameters(const Json& json);
  void ReadLayer(const Json& json, const std::string& place, ClipLayer& layer);
  void ReadState(const Json& json, const std::string& place, ClipState& state);
  void ReadTracks(const Json& json, const std::string& place, double timeUnit, ClipState& state);
  bool ReadKeys(const Json& json, double timeUnit, ClipTrack& track);
  void ReadCalls(const Json& json, const std::string& place, double timeUnit, ClipState& state);
  std::vector<StateChange> ReadChanges(const Json& json, const std::string& place, const ClipLayer& layer);
  // This and FindParameter give -1 when there is no such name.
  int FindState(const ClipLayer& layer, const Json& name, const std::string& place);
  int FindParameter(std::string_view name) const;
  void CheckKeys(const Json& json, const std::string& place, std::initializer_list<std::string_view> known);
  void Refuse(const std::string& place, std::string_view reason);

  std::string name_;
  std::vector<std::string>& problems_;
  // Filled by the private methods and moved out by Read, which leaves nothing for a second call.
  Controller controller_;
};

}  // namespace Quorvel
