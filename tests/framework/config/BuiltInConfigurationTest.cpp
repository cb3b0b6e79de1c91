#include <gtest/gtest.h>

#include <regex>

#include "backend/DeploymentSettings.h"
#include "base/Clock.h"
#include "base/Contains.h"
#include "base/Files.h"
#include "base/Records.h"
#include "base/Text.h"
#include "core/Encryption.h"
#include "core/Logger.h"
#include "engine/assets/AddressSystem.h"
#include "framework/config/BuiltInTexts.h"
#include "framework/config/ExperimentConfiguration.h"
#include "meta/battlepass/BattlePassAddressable.h"
#include "meta/collectables/Album.h"
#include "meta/collectables/AlbumAddressables.h"
#include "meta/collectables/CollectablesSetting.h"
#include "meta/daily/DailyLoginSetting.h"
#include "meta/daily/LoginStreakData.h"
#include "meta/events/EventKinds.h"
#include "meta/events/theme/Theme.h"
#include "meta/microevents/MicroEvent.h"
#include "meta/microevents/MicroEventAddressable.h"
#include "meta/offers/OfferAddressable.h"
#include "meta/offers/QuorvelOffer.h"
#include "meta/piggy/PiggyBank.h"
#include "meta/referral/ReferralConfig.h"
#include "meta/shop/purchase/Price.h"
#include "meta/wheel/LuckyWheel.h"
#include "player/configuration/AdsConfiguration.h"
#include "player/configuration/ConfiguredItems.h"
#include "presentation/popups/AutoPopup.h"
#include "tests/kit/Complaints.h"
#include "tests/kit/game/TestPlayer.h"
#include "tests/kit/PackedFolder.h"
#include "tests/kit/StoppedClock.h"

namespace Quorvel {
namespace {

// The documents of a folder, if there is one.
std::vector<Json> DocumentsIn(const std::filesystem::path& folder) {
  std::vector<Json> documents;
  std::error_code isThereNone;
  for (const auto& file : std::filesystem::directory_iterator(folder, isThereNone)) {
    auto document = Json::Parse(Files::Read(file.path()).value_or(""), Json::Comments::Allow);
    if (document) documents.push_back(std::move(*document));  // else another test or publish.py says why
  }
  return documents;
}

// What `./check` says to whoever writes the files of assets/config/gameConfiguration: no misspelt name, and
// whatever one entry names exists. Its words are for somebody who reads no code. The tests' own configuration
// names the same texts and pictures, so it is read, too.
struct BuiltInConfiguration : testing::TestWithParam<std::string> {
  const std::filesystem::path Packed = GetParam() == "assets" ? ShippedFolder : PackedFolder;
  Complaints Log;
  BuiltInTexts Texts{Packed};
  const Json Document = *Encryption::GetJsonData("gameConfiguration");
  TestPlayer Player;
  GameConfigurationWrapper& Config = Player.Config;
  std::map<std::string, std::string> Numbers;

  BuiltInConfiguration() {
    Logger::Start();
    Read<GameConfigData>(Config, Document, "");
    Config.PrepareData();
  }

  static void Complain(const std::string& place, const std::string& what) {
    ADD_FAILURE() << GetParam() << "/config/gameConfiguration: " << place << (place.empty() ? "" : ": ")
                  << what;
  }
  static void Read(const ClassInfo& type, void* record, const Json& json, const std::string& place) {
    Reading reading({.UnknownMembersAreProblems = true});
    ReadRecord(type, record, json, reading);
    for (const std::string& problem : reading.Problems) Complain(place, problem);
  }
  template <class T>
  static void Read(T& record, const Json& json, const std::string& place) {
    Read(*Types::FindClass(typeid(T)), &record, json, place);
  }

  void ExpectBundle(const std::string& id, const std::string& place) {
    if (!Config.GetBundleById(id)) Complain(place, fmt::format("there is no bundle \"{}\"", id));
  }
  // An event, a quest or an offer. The game finds what is wrong, and says so in its log.
  void ExpectItem(const ConfigurableItem* item, const Json& entry, const std::string& kind) {
    const std::string place = fmt::format("{} \"{}\"", kind, entry["id"].Text());
    if (!entry.Find("numericId")) Complain(place, "has no numericId");
    bool isRight = item != nullptr;
    if (item) {
      const ClassInfo& type = *Types::FindClass(typeid(*item));
      void* again = type.Create();
      Read(type, again, entry, place);
      type.Destroy(again);
      const auto* variant = dynamic_cast<const TriggerConfigurable*>(item);
      const std::string number = fmt::format(
          "{} {}", kind, ConfigurableItem::GetKey(item->numericId, variant ? variant->variantId : 0));
      if (const auto [other, isNew] = Numbers.emplace(number, item->id); !isNew)
        Complain(place, fmt::format("\"{}\" has the same numericId", other->second));
      isRight = item->IsValid();
    }
    if (!TellLog(place) && !isRight) Complain(place, "is not valid");
  }
  // Whether there was anything.
  bool TellLog(const std::string& place) {
    const auto lines = Log.TakeAll();
    for (const std::string& line : lines) {
      std::smatch record;
      const bool isRecord = std::regex_search(line, record, std::regex(R"(logMessage:(.*)\]:\[)"));
      Complain(place, isRecord ? record[1].str() : line);
    }
    return !lines.empty();
  }
  template <class T>
  void ExpectItems(const Json& list, const std::string& kind) {
    for (const Json& entry : list.Items()) ExpectItem(ReadConfiguredItem<T>(entry).get(), entry, kind);
  }
};

TEST_P(BuiltInConfiguration, HasEventsQuestsAndOffersThatCanBegin) {
  for (const Json& entry : Config.events.Items()) {
    const auto type = FromJson<std::optional<EventTypes>>(entry["type"]);
    const std::string kind = type ? std::string(NameOf(*type)) : "event";
    if (type == EventTypes::LuckyWheel) {
      ExpectItem(ReadConfiguredItem<LuckyWheel>(entry).get(), entry, kind);
    } else if (const EventKind* known = FindEventKind(type)) {
      const auto event = known->Read(entry);
      ExpectItem(event.get(), entry, kind);
      if (const auto* piggy = dynamic_cast<const PiggyBank*>(event.get()))
        ExpectBundle(piggy->bundleId, kind);
    } else {
      Complain(fmt::format("event \"{}\"", entry["id"].Text()),
               fmt::format("there is no type {}", entry["type"].Write()));
    }
  }
  ExpectItems<MicroEvent>(Config.microEvents, "quest");
  for (const Json& quest : Config.microEvents.Items()) {
    const std::string& next = quest["chainedME"].Text();
    const auto isNext = [&](const Json& other) { return other["id"].Text() == next; };
    if (!next.empty() && std::ranges::none_of(Config.microEvents.Items(), isNext))
      Complain(fmt::format("quest \"{}\"", quest["id"].Text()),
               fmt::format("there is no quest \"{}\"", next));
  }
  ExpectItems<QuorvelOffer>(Config.offers, "offer");
  ExpectItems<AutoPopup>(Config.autoPopups, "popup");
}

TEST_P(BuiltInConfiguration, HasAnAlbumAndGiftsForEachDay) {
  Collectables album;
  Read(album, Config.collectables, "collectables");
  CollectablesLive live;
  Read(live, Config.collectablesLive, "collectablesLive");
  if (!Album::Configured() && !TellLog("collectables")) Complain("collectables", "there is no album");

  LoginStreakBonus daily;
  Read(daily, Config.loginStreakBonus, "loginStreakBonus");
  for (const LoginStreakBonus::Comeback& streak : daily.comebacks) {
    const std::string place = fmt::format("loginStreakBonus \"{}\"", streak.id);
    if (streak.dailyHats.size() != DailyLoginSetting::LastStreakDay)
      Complain(place, "a streak has seven days");
    for (const LoginStreakBonus::Comeback::Day& day : streak.dailyHats) {
      ExpectBundle(day.rewardBundleId, place);
      ExpectBundle(day.adRewardBundleId, place);
    }
    ExpectBundle(streak.finalRewardBundleId, place);
  }
}

TEST_P(BuiltInConfiguration, HasInvitationsAdsExperimentsAndAddressesThatCanBeRead) {
  ReferralConfig invitations;
  if (!Config.referral.IsNull()) Read(invitations, Config.referral, "referral");
  AdsConfigurationWrapper ads;
  Read(ads, *Encryption::GetJsonData("adsConfiguration"), "../adsConfiguration");
  ExperimentConfigurationWrapper experiments;
  Read(experiments, *Encryption::GetJsonData("experimentConfiguration"), "../experimentConfiguration");
  DeploymentSettings addresses;
  Read(addresses, *Encryption::GetJsonData("deployment"), "../deployment");
}

// What reaches players without a new program, from the folder that tools/content/README.md asks for.
std::set<std::string> PublishedKeys() {
  std::set<std::string> keys;
  for (const Json& catalogue : DocumentsIn("content/addresses")) {
    for (const Json& asset : catalogue["assets"].Items()) {
      keys.insert(LowerCase(asset["address"].Text()));
      for (const Json& label : asset["labels"].Items()) keys.insert(LowerCase(label.Text()));
    }
  }
  return keys;
}

// The folders of atlases, by their addresses.
std::map<std::string, std::string> Atlases() {
  std::map<std::string, std::string> folders;
  for (const char* folder : {"assets/addresses", "content/addresses"}) {
    for (const Json& catalogue : DocumentsIn(folder)) {
      for (const Json& asset : catalogue["assets"].Items())
        folders[LowerCase(asset["address"].Text())] = asset["source"].Text();
    }
  }
  return folders;
}

TEST_P(BuiltInConfiguration, HasPicturesForAllThat) {
  Engine world({.Assets = "assets", .Packed = Packed});
  AddressSystem& addresses = world.System<AddressSystem>();
  addresses.Initialize();
  world.Step(0.1);
  const std::set<std::string> published = PublishedKeys();
  const auto expect = [&](const std::string& entry, const BaseAddressable& pictures) {
    if (!addresses.HasKey(pictures.Address()) && !published.contains(pictures.Address()))
      Complain(entry, fmt::format("no file of assets/addresses or content/addresses has \"{}\"",
                                  pictures.Address()));
  };
  const std::map<std::string, std::string> atlases = Atlases();
  const auto expectEach = [&](const std::string& entry, const std::vector<std::string>& pictures) {
    std::set<std::string> missing;
    for (const std::string& picture : pictures) {  // "battlepass/lanterns/shop[PriceTag]"
      const std::size_t bracket = picture.find('[');
      const auto folder = atlases.find(LowerCase(picture.substr(0, bracket)));
      if (folder == atlases.end()) {
        missing.insert(fmt::format("an address \"{}\"", picture.substr(0, bracket)));
        continue;
      }
      const std::string file = fmt::format("art/{}/{}.svg", folder->second,
                                           picture.substr(bracket + 1, picture.size() - bracket - 2));
      if (!std::filesystem::exists("assets/" + file) && !std::filesystem::exists("content/" + file))
        missing.insert(file);
    }
    if (!missing.empty())
      Complain(entry, fmt::format("neither assets nor content has {}", fmt::join(missing, ", ")));
  };
  for (const Json& event : Config.events.Items()) {
    if (event["type"] == "Theme")
      expect(event["id"].Text(), ThemeAddressable(event["addressableName"].Text()));
    if (event["type"] != "BattlePass") continue;
    const BattlePassAddressable pass(event["skin"].Text());
    expect(event["id"].Text(), pass);
    std::vector<std::string> pictures;
    for (int i = 0; i < BattlePassAddressable::PictureCount; ++i)
      pictures.push_back(pass.KeyOf(static_cast<BattlePassAddressable::Picture>(i)));
    expectEach(event["id"].Text(), pictures);
  }
  for (const auto& quest : ConfiguredItems<MicroEvent>(Config, &GameConfigData::microEvents)) {
    for (const std::string& skin : {quest->skin, quest->upgradeSkin}) {
      if (!skin.empty()) expect(quest->id, MicroEventAddressable(skin));
    }
  }
  for (const auto& offer : ConfiguredItems<QuorvelOffer>(Config, &GameConfigData::offers)) {
    if (const auto pictures = OfferAddressable::Get(*offer)) expect(offer->id, *pictures);
  }
  CollectablesSetting album;
  album.EventMotivesId.SetValue(static_cast<int>(Config.collectables["eventMotivesId"].Int()));
  expect("collectables", EventAddressable(album.EventMotivesId.Value()));
  for (int set = 0; const Json& page : Config.collectables["sets"].Items()) {
    for (int card = 0; const Json& sticker : page["cards"].Items())
      album.Sets[set].Cards[card++].Motive.SetValue(static_cast<int>(sticker["motive"].Int()));
    ++set;
  }
  expectEach("collectables", AlbumSprites::GetCollectableAddresses(album));
}

TEST_P(BuiltInConfiguration, HasATextAndABundleForEachThatIsNamed) {
  std::set<std::string> terms;
  for (const char* folder : {"assets/texts", "content/texts"}) {
    for (const Json& texts : DocumentsIn(folder))
      for (const auto& [term, translations] : texts.Members()) terms.insert(term);
  }
  const std::set<std::string_view> naming{"titleText",      "subHeadline1", "subHeadline2",  "stockLine",
                                          "discountBadges", "textTopTag",   "textBottomTag", "rewardTag",
                                          "promotionTag",   "locaTag",      "flag",          "locaWinRegular",
                                          "locaWinJackpot", "title",        "steps"};
  const auto look = [&](const auto& self, const Json& json, const std::string& member) -> void {
    for (const Json& item : json.Items()) self(self, item, member);
    for (const auto& [key, value] : json.Members()) {
      self(self, value, key);
      const std::string& group = value.Text();
      if (key.starts_with("segmentation") && !group.empty() &&
          !Contains(Config.core.segmentations, group, &SegmentationData::id))
        Complain(json["id"].Text(key), fmt::format("there is no group \"{}\" in \"segmentations\"", group));
    }
    const std::string& name = json.Text();
    if (name.empty()) return;
    if (member.contains("undleId")) ExpectBundle(name, member);
    if (naming.contains(member) && !terms.contains(name))
      Complain(member, fmt::format("there is no text \"{}\"", name));
  };
  look(look, Document, "");
  for (const Json& event : Config.events.Items()) {
    const std::string name = "battlePass_" + event["skin"].Text();
    if (event["type"] == "BattlePass" && !terms.contains(name))
      Complain(event["id"].Text(), fmt::format("there is no text \"{}\"", name));
  }
  for (const auto& [key, bundle] : Config.notificationRewards) ExpectBundle(bundle, "notificationRewards");
}

TEST(Addresses, LeadToWhatIsThere) {
  Complaints log;
  Engine world({.Assets = "assets", .Packed = ShippedFolder});
  AddressSystem& addresses = world.System<AddressSystem>();
  addresses.Initialize();
  world.Step(0.1);
  for (const auto& file : std::filesystem::directory_iterator("assets/addresses")) {
    const auto catalogue = Json::Parse(*Files::Read(file.path()), Json::Comments::Allow);
    ASSERT_TRUE(catalogue) << file.path() << ": " << catalogue.error().ToText();
    for (const Json& asset : (*catalogue)["assets"].Items()) {
      const AssetOperation loading = addresses.Load(asset["address"].Text());
      world.Step(0.1);
      const AtlasRef atlas = loading.Result<AtlasRef>();
      const bool isThere =
          loading.Status() == OperationStatus::Succeeded && !(atlas && atlas->Sprites.empty());
      if (!isThere)
        ADD_FAILURE() << fmt::format("{}: \"{}\": there is no {} \"{}\"", file.path().string(),
                                     asset["address"].Text(), asset["kind"].Text(), asset["source"].Text());
    }
  }
  log.TakeAll();
}

TEST_P(BuiltInConfiguration, NamesNothingThatDoesNotExist) {
  std::set<std::string> ids;
  for (const auto& bundle : Config.bundles) {
    if (!ids.insert(bundle->id).second) Complain("bundles", fmt::format("there are two \"{}\"", bundle->id));
  }
  int start = 0;
  const ProgressMap::Path* last = nullptr;
  for (const ProgressMap::Path& path : Config.progressMap.paths) {
    if (last && last->releaseTimestamp > std::max(path.releaseTimestamp, Clock::UtcNow()))
      Complain("map", fmt::format("{} comes later than {}", last->locaTag, path.locaTag));
    last = &path;
    EXPECT_EQ(path.startLevelIndex, start) << path.locaTag;
    start += path.levelCount;
    for (const int hard : path.hardLevels) {
      if (hard >= start || &Config.GetPathByIndex(Config.GetPathIndex(hard, false)) != &path)
        Complain(path.locaTag, fmt::format("its \"hardLevels\" have {}, but they count from 0, and the first "
                                           "level of a world is never hard",
                                           hard));
    }
    for (const auto& [index, reward] : path.rewards)
      EXPECT_TRUE(index >= path.startLevelIndex && index < start) << path.locaTag << " " << index;
  }
  EXPECT_GE(start, 150) << "players have been there";
  for (const auto& bundle : Config.bundles)
    EXPECT_TRUE(bundle->productId.empty() || Config.GetProductById(bundle->productId))
        << bundle->id << " names " << bundle->productId;
  for (const StarChest& chest : Config.core.starChests) {
    for (const std::string& id : chest.possibleRewardBundleIds) EXPECT_TRUE(Config.GetBundleById(id)) << id;
  }
  for (const UserInterface::Product& product : Config.userInterface.shop.products)
    EXPECT_TRUE(Config.GetProductByBundleId(product.bundleId)) << product.bundleId;
  for (const auto& [storeId, gold] : Config.GetCurrentShop().products)
    EXPECT_TRUE(Config.GetProductByStoreId(storeId)) << storeId;

  const Reward& reward = Config.GetCurrentReward();
  for (const auto& amount : {reward.comeback.baseAmount, reward.comeback.ad, reward.freeGold.ad,
                             reward.level.won, reward.level.wonAd, reward.level.wonNewComboSystem,
                             reward.level.lostAd, reward.refillReward.ad, reward.refillReward.club})
    EXPECT_TRUE(amount);
  const Cost& cost = Config.GetCurrentCost();
  EXPECT_TRUE(cost.levelEntry.value_or(0) > 0 && cost.wildcard && !cost.undo.empty() &&
              !cost.cardDraw.empty())
      << "levelTuning.json: without a price levels don't know how much luck a player needs";
  EXPECT_FALSE(Config.GetCurrentLevelTuning().hitOnCardDraw.empty());
  EXPECT_TRUE(Contains(Config.core.config, "all", &ConfigValues::segmentation))
      << "economy.json: one entry of \"config\" is for \"all\"";
  EXPECT_TRUE(Config.CurrentConfig().level.comboReward.probabilitiesByIndex4);
  if (Config.GetAdjustedGoldByMultiplier(1) <= 0)
    Complain("userInterface.shop", "one ware with gold must be for money");
}

// Whether it runs right before one of its next ends.
bool EverRuns(const ConfigurableItem& item) {
  StoppedClock clock(1'700'000'000'000);
  for (int ends = 0; ends < 10; ++ends) {
    clock.Now = item.GetEndTimestamp() - 1000;
    if (item.GetStartTimestamp() > 0 && item.IsInsideDateRange()) return true;
    clock.Now += 1000;
  }
  return false;
}

struct ShippedConfiguration : BuiltInConfiguration {};

// Slips that cost players or the owner dear, though the game can do what they say. None of the rules forbids
// what somebody may want: before you make one stricter, think of gifts, sales and happy hours.
TEST_P(ShippedConfiguration, KeepsTheRulesOfAnyGame) {
  const Json &shops = Document["userInterface"], &core = Document["core"], &album = Document["collectables"];
  const Json::List &quests = Document["microEvents"].Items(), &starChests = core["starChests"].Items();
  constexpr auto isMuch = [](const Json& factor) { return factor.Double() >= 100; };
  const auto hasEffect = [](const Json& quest, std::string_view kind, const auto& isBroken) {
    return std::ranges::any_of(quest["effects"].Items(), [&](const Json& effect) {
      return effect["effect"].Text().starts_with(kind) && isBroken(effect);
    });
  };
  struct Rule {
    const char* Sentence;
    std::vector<Json::List> Lists;
    std::function<bool(const Json& entry)> IsBroken;
  };
  const Rule rules[] = {
      {"shop.json: what the shops sell has a price, in money, diamonds or gold",
       {shops["shop"]["products"].Items(), shops["gemShop"]["products"].Items()},
       [&](const Json& ware) {
         return GetPriceKind(Config.GetProductByBundleId(ware["bundleId"].Text()).get()) == PriceKind::Free;
       }},
      {"map.json: gold is a factor of what a level costs, below 100",
       {Document["progressMap"]["paths"].Items()},
       [&](const Json& world) {
         return isMuch(world["completionReward"]["Gold"]) ||
                std::ranges::any_of(world["rewards"].Members(),
                                    [&](const auto& reward) { return isMuch(reward.Value["Gold"]); });
       }},
      {"album.json: a \"goldRewardMultiplier\" is a factor of what a level costs, below 100",
       {{album}, album["sets"].Items(), Document["collectablesLive"]["end"].Items()},
       [&](const Json& entry) { return isMuch(entry["goldRewardMultiplier"]); }},
      {"shop.json: a star chest wants a star, and has a gift",
       {starChests},
       [&](const Json& chest) {  // what that of a group doesn't say comes from the others
         const auto lacks = [&](auto has) { return std::ranges::none_of(starChests, has); };
         return chest["requiredStars"] == 0 ||
                lacks([](const Json& one) { return one["requiredStars"].Int() > 0; }) ||
                lacks([](const Json& one) { return one["possibleRewardBundleIds"].Size() > 0; });
       }},
      {"events.json: the chest of the daily gifts wants a key, \"keysNeeded\"",
       {Document["loginStreakBonus"]["comebacks"].Items()},
       [](const Json& streak) { return streak["keysNeeded"].Int() < 1; }},
      {"economy.json: each entry of \"config\" has its own \"crownRunFactor\", \"refillReward\", "
       "\"freeGold\" and all of \"level\"",
       {core["config"].Items()},
       [](const Json& values) {
         return !values.Find("refillReward") || !values.Find("freeGold") ||
                !values["level"].Find("boostValues");
       }},
      {"economy.json: free gold rests for a minute at least, \"cooldownInSeconds\"",
       {core["config"].Items()},
       [](const Json& values) {
         const Json* gold = values.Find("freeGold");
         return gold && (*gold)["cooldownInSeconds"].Int() < 60;
       }},
      {"economy.json: the garden grows for a minute at least, \"totalCooldownTimeInMilliseconds\"",
       {core["config"].Items()},
       [](const Json& values) {
         const Json* garden = values.Find("refillReward");
         return garden && (*garden)["totalCooldownTimeInMilliseconds"].Int() < 60'000;
       }},
      {"what has a \"startCron\" begins, and its \"endCron\" comes later",
       {Document["events"].Items(), quests, Document["offers"].Items()},
       [](const Json& entry) {
         const auto item = ReadConfiguredItem<ConfigurableItem>(entry);
         return item && !entry["start"]["startCron"].Text().empty() && !EverRuns(*item);
       }},
      {"quests.json: a discount is a share, from 0 to 1",
       {quests},
       [&](const Json& quest) {
         return hasEffect(quest, "Discount", [](const Json& effect) {
           const double share = effect["effectValue"].Double();
           return share < 0 || share > 1;
         });
       }},
      {"album.json: each pack that is given has stickers and chances",
       {Document["bundles"].Items(), core["config"].Items()},
       [&](const Json& entry) {
         const auto isEmptyPack = [&](const JsonMember& given) {
           return album["probabilities"][given.Key].Size() == 0 ||
                  std::ranges::none_of(album["overallRewardPacks"].Items(), [&](const Json& pack) {
                    return pack["type"] == given.Key && pack["cardsCount"].Int() > 0;
                  });
         };
         return std::ranges::any_of(entry["cardPacks"].Members(), isEmptyPack) ||
                std::ranges::any_of(entry["freeGold"]["cardPacks"].Members(), isEmptyPack);
       }},
      {"album.json: a pack has a sticker for each that it promises",
       {album["overallRewardPacks"].Items()},
       [](const Json& pack) {
         return pack["assurances"].Size() > static_cast<std::size_t>(pack["cardsCount"].Int());
       }},
      {"quests.json: the target of \"EarnGold\" is a factor of some 1,500 gold, below 100",
       {quests},
       [&](const Json& quest) {
         return quest["goal"]["goal"] == "EarnGold" && isMuch(quest["goal"]["target"]);
       }},
      {"quests.json: what a sale adds to is a product",
       {quests},
       [&](const Json& quest) {
         return hasEffect(quest, "ShopSale", [&](const Json& effect) {
           return std::ranges::any_of(effect["bonusBundles"].Members(),
                                      [&](const auto& bonus) { return !Config.GetProductById(bonus.Key); });
         });
       }},
      {"quests.json: what a \"PiggySwapBundle\" takes the place of is the \"bundleId\" of a piggy bank",
       {quests},
       [&](const Json& quest) {
         return hasEffect(quest, "PiggySwapBundle", [&](const Json& effect) {
           return std::ranges::any_of(effect["bonusBundles"].Members(), [&](const auto& swap) {
             return std::ranges::none_of(Document["events"].Items(), [&](const Json& event) {
               return event["type"] == "PiggyBank" && event["bundleId"] == swap.Key;
             });
           });
         });
       }},
  };
  for (const Rule& rule : rules) {
    std::vector<std::string> broken;
    for (const Json::List& entries : rule.Lists) {
      for (const Json& entry : entries) {
        if (!rule.IsBroken(entry)) continue;
        std::string& name = broken.emplace_back("the album");
        for (const char* member : {"type", "name", "segmentation", "locaTag", "bundleId", "id"})
          name = entry[member].Text(name);
      }
    }
    if (!broken.empty()) Complain(rule.Sentence, fmt::format("{}", fmt::join(broken, ", ")));
  }
  Log.TakeAll();  // other tests tell what can't be read
}

INSTANTIATE_TEST_SUITE_P(, ShippedConfiguration, testing::Values("assets"),
                         [](const auto& folder) { return folder.param; });
INSTANTIATE_TEST_SUITE_P(, BuiltInConfiguration, testing::Values("assets", "tests"),
                         [](const auto& folder) { return folder.param; });

}  // namespace
}  // namespace Quorvel
