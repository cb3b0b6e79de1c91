#pragma once

#include <any>
#include <source_location>

#include "engine/Engine.h"

namespace Quorvel {

// Computes a costly answer at most once a frame:
//
//   bool Album::CanShow() { return OneFrameData::Get([&] { return Settings().AlbumIsOpen(); }); }
class OneFrameData final : public EngineSystem {
 public:
  static constexpr Phase RunsIn = Phase::Input;
  explicit OneFrameData(Engine& engine) : engine_(engine) {}

  // Answers are kept under the whole signature of the member that asks, unless it gives another name. Members
  // share an answer only when both give the same one.
  template <std::invocable F>
  static auto Get(F&& getter, std::string_view memberName = std::source_location::current().function_name()) {
    using T = std::decay_t<std::invoke_result_t<F>>;
    OneFrameData& self = Engine::Current().System<OneFrameData>();
    const std::int64_t frame = self.engine_.FrameCount();
    if (const auto known = self.frameResults_.find(memberName); known != self.frameResults_.end()) {
      const T* value = std::any_cast<T>(&known->second.Value);
      if (value && known->second.Frame == frame) return *value;
    }
    T value = getter();
    self.frameResults_.insert_or_assign(std::string(memberName), Result{frame, value});
    return value;
  }

 private:
  struct Result {
    std::int64_t Frame;
    std::any Value;
  };
  Engine& engine_;
  std::map<std::string, Result, std::less<>> frameResults_;
};

}  // namespace Quorvel
