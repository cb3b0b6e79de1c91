#pragma once

#include "core/types/Tournaments.h"
#include "framework/settings/JsonSetting.h"

namespace Quorvel {

// How the player shows himself to others.
struct ProfileSettings : Setting<> {
  using Setting::Setting;

  Setting<std::string> UserName{this, Sync::Yes, "userName", "Guest"};  // escaped: see below
  Setting<int> PictureSpriteId{this, Sync::Yes, "pictureSpriteId"};     // avatar
  Setting<int> BorderSpriteId{this, Sync::Yes, "borderSpriteId"};       // frame
  Setting<bool> WasConnectedToFacebook{this, Sync::Yes, "wasConnectedToFacebook"};
  JsonSetting<OrderedMap<SharedLeagues, int>> SharedLeaguesFrames{this, Sync::No, "leagueFrameSpriteId"};

  // The name as people read it. Stored names may carry a mark of the server behind an invisible blank.
  std::string UrlReadyProfileName() const;
  void SetUrlReadyProfileName(std::string_view name);
  std::optional<int> UserLeaguesFrameId() const;
};

// Names are stored and sent escaped: "Ann+Lee", "a%26b".
std::string EscapeName(std::string_view name);
std::string UnescapeName(std::string_view escaped);

}  // namespace Quorvel
