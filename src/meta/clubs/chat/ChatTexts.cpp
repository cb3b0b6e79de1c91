#include "meta/clubs/chat/ChatTexts.h"

#include <fmt/args.h>

#include "core/extension/Extensions.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "engine/Engine.h"
#include "engine/text/RichText.h"
#include "meta/clubs/ClubSettings.h"
#include "meta/players/UserItem.h"
#include "player/Lookups.h"
#include "player/UserSettings.h"
#include "presentation/texts/LocalizationManager.h"

namespace Quorvel {
namespace {

std::string GetName(const UserClubProfile& user) { return Lookups::Club().GetUserName(user); }
std::string DarkName(const UserClubProfile& user) {
  return Extension::WithTextMaterial(WithoutTags(GetName(user)), "AmsiProCond-Ultra SDF - ChatDark");
}

// A text may hold names as {"id": ..., "name": ...}, and a name may hold braces. What is inserted is never
// searched again.
std::string WithEmbeddedNames(const std::string& text) {
  std::string result;
  std::size_t at = 0;
  while (true) {
    const std::size_t begin = text.find('{', at);
    std::size_t end = text.find('}', begin);
    std::optional<Json> user;
    for (; end != std::string::npos; end = text.find('}', end + 1)) {
      auto piece = Json::Parse(text.substr(begin, end + 1 - begin));
      if (!piece) continue;
      user = *std::move(piece);
      break;
    }
    if (!user) break;
    result += PartWithoutTags(text.substr(at, begin - at)) +
              DarkName({.id = (*user)["id"].Text(), .name = (*user)["name"].Text()});
    at = end + 1;
  }
  return result + PartWithoutTags(text.substr(at));
}

std::string Generic(const ClubChatMessage& message) {
  const std::string format = Engine::Current().System<LocalizationManager>().GetTranslation(message.message);
  if (message.users.empty() || format.empty()) return WithEmbeddedNames(message.message);
  fmt::dynamic_format_arg_store<fmt::format_context> names;
  for (const auto& user : message.users) names.push_back(DarkName(user));
  return Extension::FormatArguments(format, names);
}

}  // namespace

std::string TextOfSystemMessage(const ClubChatMessage& message) {
  using enum ClubSystemChatMessageType;
  if (message.type == info || message.users.empty()) return Generic(message);
  const UserChatMessageProfile& user = message.users.front();
  const std::string name = Extension::WithSize(DarkName(user));
  switch (message.type) {
    case tournamentEntry:
      return Extension::FormatWith(Translate("club_msg_enterCrownRun"), name);
    case tournamentWin: {
      const UserChatMessageData data = user.data.value_or(UserChatMessageData());
      return fmt::format("{}\n{}", WithTitle(GetName(user), data.royalTitle),
                         Extension::AsAssetString(Extension::AsGoldString(data.score.value_or(0)),
                                                  SpriteAsset::Crown, true));
    }
    case completeChapter: {
      const auto chapter = message.boardGameData ? message.boardGameData->chapterIndex : std::nullopt;
      return Extension::FormatWith(Translate("club_msg_boardgame_chapterComplete"), name,
                                   chapter ? fmt::format("{}", *chapter + 1) : std::string());
    }
    case completeEvent:
      return Extension::FormatWith(Translate("club_msg_boardgame_eventComplete"), name);
    default:
      return Generic(message);
  }
}

}  // namespace Quorvel
