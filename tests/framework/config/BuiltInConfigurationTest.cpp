#include <gtest/gtest.h>

#include <regex>

#include "backend/DeploymentSettings.h"
#include "base/Files.h"
#include "base/Records.h"
#include "base/Text.h"
#include "core/Encryption.h"
#include "core/Logger.h"
#include "engine/assets/AddressSystem.h"
#include "framework/config/BuiltInTexts.h"
#include "meta/battlepass/BattlePassAddressable.h"
#include "meta/collectables/Album.h"
#include "meta/collectables/AlbumAddressables.h"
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
#include "meta/wheel/LuckyWheel.h"
#include "player/configuration/AdsConfiguration.h"
#include "player/configuration/ConfiguredItems.h"
#include "presentation/popups/AutoPopup.h"
#include "tests/kit/Complaints.h"
#include "tests/kit/game/TestPlayer.h"
#include "tests/kit/PackedFolder.h"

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
      isRight = item->IsValid() &&
                (item->segmentationId.empty() || Config.GetSegmentationDataById(item->segmentationId));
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

TEST_P(BuiltInConfiguration, HasInvitationsAdsAndAddressesThatCanBeRead) {
  ReferralConfig invitations;
  if (!Config.referral.IsNull()) Read(invitations, Config.referral, "referral");
  AdsConfigurationWrapper ads;
  Read(ads, *Encryption::GetJsonData("adsConfiguration"), "../adsConfiguration");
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
  for (const Json& event : Config.events.Items()) {
    if (event["type"] == "Theme")
      expect(event["id"].Text(), ThemeAddressable(event["addressableName"].Text()));
    if (event["type"] == "BattlePass")
      expect(event["id"].Text(), BattlePassAddressable(event["skin"].Text()));
  }
  for (const auto& quest : ConfiguredItems<MicroEvent>(Config, &GameConfigData::microEvents)) {
    for (const std::string& skin : {quest->skin, quest->upgradeSkin}) {
      if (!skin.empty()) expect(quest->id, MicroEventAddressable(skin));
    }
  }
  for (const auto& offer : ConfiguredItems<QuorvelOffer>(Config, &GameConfigData::offers)) {
    if (const auto pictures = OfferAddressable::Get(*offer)) expect(offer->id, *pictures);
  }
  expect("collectables", EventAddressable(static_cast<int>(Config.collectables["eventMotivesId"].Int())));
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
    for (const auto& [key, value] : json.Members()) self(self, value, key);
    const std::string& name = json.Text();
    if (name.empty()) return;
    if (member.contains("undleId")) ExpectBundle(name, member);
    if (naming.contains(member) && !terms.contains(name))
      Complain(member, fmt::format("there is no text \"{}\"", name));
  };
  look(look, Document, "");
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
  for (const ProgressMap::Path& path : Config.progressMap.paths) {
    EXPECT_EQ(path.startLevelIndex, start) << path.locaTag;
    start += path.levelCount;
    for (const int hard : path.hardLevels)
      EXPECT_EQ(&Config.GetPath(hard), &path) << "the index " << hard << " is looked up in another world";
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
  EXPECT_EQ(Config.CurrentConfig().segmentation, "all");
  EXPECT_TRUE(Config.CurrentConfig().level.comboReward.probabilitiesByIndex4);
  EXPECT_GT(Config.GetAdjustedGoldByMultiplier(1), 0);
}

INSTANTIATE_TEST_SUITE_P(, BuiltInConfiguration, testing::Values("assets", "tests"),
                         [](const auto& folder) { return folder.param; });

}  // namespace
}  // namespace Quorvel
