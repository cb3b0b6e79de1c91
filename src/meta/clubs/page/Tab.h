#pragma once

#include "engine/scene/Component.h"

namespace Quorvel {

enum class TabType { Join, Create, Ranking, Friends, Chat, MyClub };

// A part of the clubs' page. One is seen at a time; only that one gets frames.
class Tab : public Component {
  COMPONENT_BODY(Tab)
 public:
  // Whenever it is chosen, and again while it is seen, when the player's profile or the club has changed.
  virtual void Show() {}
  virtual void Hide() {}
  // With the page, seen or not.
  virtual void OnOpen() {}
  virtual void OnClose() {}
};

}  // namespace Quorvel
