#pragma once

#include "presentation/flow/Busy.h"

namespace Quorvel {

// Whether taps reach the menu during what follows a level: closed while things move, open while a popup asks.
class TapGate {
 public:
  explicit TapGate(Engine& engine) : engine_(&engine) {}
  void Close() {
    if (!block_.Holds()) block_ = BlockInput(*engine_);
  }
  void Open() { block_.End(); }
  bool IsClosed() const { return block_.Holds(); }
  // Until the end of what is returned, which closes it again if it was closed. The gate must still exist
  // then.
  Busy OpenMeanwhile() {
    const bool wasClosed = IsClosed();
    Open();
    return Busy([this, wasClosed] {
      if (wasClosed) Close();
    });
  }

 private:
  Engine* engine_;
  Busy block_;
};

}  // namespace Quorvel
