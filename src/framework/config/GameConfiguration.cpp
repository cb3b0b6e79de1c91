#include "framework/config/GameConfiguration.h"

#include "base/Contains.h"
#include "base/Utf8.h"
#include "core/Encryption.h"
#include "core/Logger.h"

namespace Quorvel {

RECORD_OF(GameConfigurationWrapper, GameConfigData, InCrownRunTransition)

namespace {

// Without what this program can't read the product would be free.
bool HasUnknownPrice(const SolitaireProduct& product, const Json& document) {
  const SolitaireProduct::Price& price = product.price;
  if (!price.storeId.empty() || price.goldMultiplier > 0 || price.diamonds > 0) return false;
  const ClassInfo& known = *Types::FindClass(typeid(price));
  return std::ranges::any_of(document["price"].Members(), [&](const JsonMember& member) {
    const auto isMember = [&](const FieldInfo& field) {
      return Utf8::AreSameInAnyCase(field.JsonName, member.Key);
    };
    const bool isAsked = member.Value.Double() > 0 || member.Value.Size() > 0;  // 30, or {"Ruby": 30}
    return isAsked && std::ranges::none_of(known.Fields, isMember);
  });
}

// Both lists have one order, but reading has passed over null.
template <class T, class Filter>
void LeaveOut(std::vector<std::shared_ptr<T>>& items, const Json& document, Filter isUnsuited) {
  auto item = items.begin();
  for (const Json& part : document.Items()) {
    if (part.IsNull() || item == items.end()) continue;
    item = isUnsuited(**item, part) ? items.erase(item) : item + 1;
  }
}

}  // namespace

void GameConfiguration::LoadBaseConfig() {
  auto content = Encryption::GetJsonData(ConfigurationFileName);
  if (content) {
    content->Set("isBuiltIn", true);  // stored with it
    UpdateContent(*content);
  } else {
    LogLoadError(content.error());
    SaveToPrefs();
  }
}

void GameConfiguration::LoadFromPrefs() {
  BaseConfiguration::LoadFromPrefs();
  if (!Configuration() || Configuration()->clientVersion != player_.AppVersionText()) LoadBaseConfig();
}

void GameConfiguration::SaveToPrefs() {
  if (Configuration()) Configuration()->clientVersion = player_.AppVersionText();
  BaseConfiguration::SaveToPrefs();
}

// Without worlds the player would stand at the end of the game, and without prices he would play for nothing.
// The map builds a step for each level of a world.
std::string GameConfiguration::FindFault(const Json& content) const {
  constexpr int mostLevels = 10'000;
  if (!content.IsObject()) return "";  // reading it finds a better word, and for values of other types
  const Json& paths = content["progressMap"]["paths"];
  if (paths.Size() == 0) return "progressMap.paths: no worlds";
  if (content["core"]["economy"].Size() == 0) return "core.economy: no prices";
  for (std::size_t i = 0; i < paths.Items().size(); ++i) {
    for (const char* name : {"startLevelIndex", "levelCount"}) {
      const Json& number = paths.Items()[i][name];
      if (number.IsInt() && (number.Int() < 0 || number.Int() > mostLevels))
        return fmt::format("progressMap.paths[{}].{}: {} levels", i, name, number.Int());
    }
  }
  return "";
}

bool GameConfiguration::ReadRecord(const Json& content, std::string& problem) {
  if (!BaseConfiguration::ReadRecord(content, problem)) return false;
  LeaveOut(Configuration()->products, content["products"], HasUnknownPrice);
  // The pass adds to its own bundle what that sells, an offer hides until all of it is known, and a box for
  // the club would promise others what its buyer gets.
  const auto isNeeded = [&](const Bundle& bundle) {
    const auto isNamed = [&, id = Json(bundle.id)](const char* section, const char* member) {
      return std::ranges::any_of(content[section].Items(), [&](const Json& entry) {
        return entry[member] == id || Contains(entry[member].Items(), id);
      });
    };
    return isNamed("events", "goldenPassBundleId") || isNamed("offers", "bundleIds") ||
           isNamed("bundles", "clubBundleId");
  };
  LeaveOut(Configuration()->bundles, content["bundles"], [&](const Bundle& bundle, const Json& document) {
    const bool isSoldForNothing = !bundle.productId.empty() && GivesNothing(bundle);
    return (isSoldForNothing || HasOnlyUnknownGoods(bundle, document)) && !isNeeded(bundle);
  });
  return true;
}

void GameConfiguration::Clear() { LogLoadError("configuration must be not null."); }

void GameConfiguration::OnLoaded() {
  Configuration()->SetPlayer(player_);
  Configuration()->PrepareData();
}

}  // namespace Quorvel
