#pragma once

#include <functional>
#include <optional>
#include <variant>

#include "base/Vectors.h"
#include "view/ChildCardView.h"

namespace Quorvel::View {

enum class CardViewHolderStat { None, Waste, Board };

// --- What child views may want to hear from their card

class IDimmable {
 public:
  virtual ~IDimmable() = default;
  virtual void SetDimming(float dimming) = 0;  // the alpha of the card's dark overlay
};
class ICardViewHolderStatChange {
 public:
  virtual ~ICardViewHolderStatChange() = default;
  virtual void OnCardViewHolderStatChanged(CardViewHolderStat stat) = 0;
};
// For cards that never turn: they may show the wanted side in their own way.
class IOneSidedCardRendererChange {
 public:
  virtual ~IOneSidedCardRendererChange() = default;
  virtual void OneSidedCardRendererChange(CardViewRenderMode mode) = 0;
};

// One motion of a card. All parts run side by side and last as long as `timing` says.
struct CommandStruct {
  struct DurationTiming {
    float duration = 0;  // seconds
  };
  struct PhysicsTiming {  // a throw from the card's default height to the target's
    bool reverse = false;
    float v0 = 0, g = 0;
  };
  struct Move {
    bool isLocal = false;  // throws are always local
    glm::vec3 target{0};
  };
  struct Rotate {
    bool isLocal = false;
    std::optional<float> yTarget, zTarget;  // degrees
  };
  struct Scale {  // up to `target` and back to 1
    float target = 1;
    std::optional<float> toDuration, backDuration;
  };
  std::variant<std::monostate, DurationTiming, PhysicsTiming> timing;
  std::optional<Move> move;
  std::optional<Rotate> rotate;
  std::optional<Scale> scale;
  std::function<void()> startAction, halfwayAction, endAction;
};

// The start pose of a card that flies in from somewhere else, in the world.
struct SpawnInfo {
  glm::vec2 pos{0};
  float rotationZ = 0;  // degrees
  glm::vec3 scale{0};
};

}  // namespace Quorvel::View
