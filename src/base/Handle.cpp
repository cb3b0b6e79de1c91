#include "base/Handle.h"

namespace Quorvel {
namespace {

struct Slots {
  std::vector<std::uint32_t> Generations{0};  // slot 0 is never given out
  std::vector<std::uint32_t> Free;
};

// Never destroyed: static objects may hold handles until the very end.
Slots& AllSlots() {
  static Slots& slots = *new Slots;
  return slots;
}

}  // namespace

Tracked::Tracked() {
  Slots& slots = AllSlots();
  if (slots.Free.empty()) {
    index_ = static_cast<std::uint32_t>(slots.Generations.size());
    slots.Generations.push_back(1);
  } else {
    index_ = slots.Free.back();
    slots.Free.pop_back();
  }
  generation_ = slots.Generations[index_];
}

void Tracked::Forget() {
  if (index_ == 0) return;
  Slots& slots = AllSlots();
  ++slots.Generations[index_];
  slots.Free.push_back(index_);
  index_ = 0;
}

bool HandleTable::IsAlive(std::uint32_t index, std::uint32_t generation) {
  return AllSlots().Generations[index] == generation;
}

void HandleTable::RefuseNone() { throw std::logic_error("uses an object that is missing or was destroyed"); }

}  // namespace Quorvel
