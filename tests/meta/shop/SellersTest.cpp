/*
 * Checks that a seller charges the price its button shows, even when a new configuration raises
 * prices while its popup or level is already open. The fixture sets the clock, starts a game with
 * full purses, and can fetch the configuration as served or with its prices multiplied. The test
 * walks a table of sellers: it fetches the old prices, renews pass and piggy bank, opens the
 * seller, reads the price, fetches the dearer prices, reads again, buys, and compares the wallet
 * with the last reading. It goes home after each round, so the next seller can be opened from
 * there.
 */
#include "engine/text/RichText.h"
#include "meta/battlepass/PopUpBattlePassPurchase.h"
#include "meta/collectables/AlbumSwitch.h"
#include "meta/missions/PopupMissions.h"
#include "meta/offers/OffersManager.h"
#include "meta/piggy/PiggyBank.h"
#include "meta/piggy/PiggyBankSetting.h"
#include "meta/piggy/PopupPiggyBankStatus.h"
#include "meta/shop/PopupGemShop.h"
#include "meta/shop/PopupShop.h"
#include "meta/shop/purchase/Price.h"
#include "meta/triggers/TriggerManager.h"
#include "player/configuration/ConfiguredItems.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/UserSettings.h"
#include "tests/kit/ChangedConfiguration.h"
#include "tests/kit/GameRun.h"
#include "tests/kit/MenuScene.h"
#include "tests/kit/RunningPass.h"
#include "tests/kit/StoppedClock.h"

using namespace Quorvel;

namespace {

// All that is for sale, from the map to a level, on an evening. The servers can make it dearer.
struct Sellers : testing::Test, StoppedClock, GameRun {
  // The clock starts at a fixed moment, so whatever depends on weekday or hour is the same on each
  // run. StoppedClock stands before GameRun among the bases, hence the time is set before the game
  // run is constructed.
  Sellers() : StoppedClock(2900 * 7 * Day + 4 * Day + 20 * Hour) {
    Lookups::Progress().SetOldLevelIndex(40);
    for (const GoodTypes good : {GoodTypes::Gold, GoodTypes::Diamond})
      Lookups::Wallet()[good].SetValue(1'000'000);
  }

  // Each price and cost four times as high.
  static void MakeDearer(Json& json, bool isPrice = false) {
    // Once below a key "price" or "cost", isPrice stays set for whatever is nested there:
    // {"price": {"tier": 3, "gold": 100}} keeps its tier of 3 and gets 400 gold.
    if (json.IsList()) {
      for (Json& item : json.Items()) MakeDearer(item, isPrice);
    } else if (json.IsObject()) {
      for (auto& [key, value] : json.Members()) {
        if (key != "tier") MakeDearer(value, isPrice || key == "price" || key == "cost");
      }
    } else if (isPrice && json.IsNumber()) {
      // A whole number stays whole: 100 becomes 400, while 0.5 becomes 2.0.
      json = json.IsInt() ? Json(json.Int() * 4) : Json(json.Double() * 4);
    }
  }
  void LetNewPricesCome() {
    ChangeConfiguration([](std::string& answer) {
      Json json = *Json::Parse(answer);
      MakeDearer(json);
      answer = json.Write();
    });
    Lookups::Config().ConfigLoader().TryToGetConfiguration();
    Rest(1);
  }
  void LetOldPricesCome() {
    // No change is registered here. For the old prices to return in the second round, the one from
    // LetNewPricesCome must have ended with its answer.
    Lookups::Config().ConfigLoader().TryToGetConfiguration();
    Rest(1);
  }
  // The number on a button.
  static int PriceOn(const SceneObject& object) {
    // Joins the digits of the labels in order, so "1,500" gives 1500. Two labels with 10 and 20
    // would give 1020, so the object passed in should hold a single number. ParseTags keeps digits
    // inside markup out of the result.
    std::string digits;
    for (const Label* label : object.AllBelow<Label>()) {
      for (const TextRun& run : ParseTags(label->Text())) {
        for (const char c : run.Text) {
          if (c >= '0' && c <= '9') digits += c;
        }
      }
    }
    return digits.empty() ? 0 : std::stoi(digits);
  }
  template <class T>
  SceneObject& Open(PopupData data) {
    PopupManager::Instance().ShowPopup<T>(std::move(data));
    Rest(4);
    return PopupManager::Instance().GetPopup<T>()->Object();
  }
  void BeginPassAndPiggy() {
    // Runs after the old prices have come, since it takes pass and piggy bank from the events
    // parsed then. Both saved states are reset first, because an earlier round may have bought
    // them and they must be for sale again.
    EventManager& events = DataFramework::Instance()->EventManager();
    PiggyBankSetting& saved = *Lookups::Progress().PiggyBank;
    Lookups::Progress().BattlePass->Reset();
    saved.Reset();
    BeginPass(*events.ParsedQuorvelEvents().GetEvent<BattlePass>([](const BattlePass&) { return true; }));
    const auto piggy =
        events.ParsedQuorvelEvents().GetEvent<PiggyBank>([](const PiggyBank&) { return true; });
    saved.Assign(*piggy);
    saved.Activate(*piggy, Placements::None, "Test");
    // FullGold is read after Assign and Activate, so the bank is filled to the size of the event
    // just begun.
    saved.CurrentAmountOfGold.SetValue(saved.FullGold.Value());
  }
  // With a move to take back, and no helps but those that are for sale.
  SceneObject& EnterLevel() {
    // With none in stock, the undo and wildcard buttons ask for gold instead of using one up.
    for (const GoodTypes good : {GoodTypes::Undo, GoodTypes::Wildcard}) Lookups::Wallet()[good].SetValue(0);
    Tap(MapsPage::Instance()->GetContainer<PlayContainer>()->PlayButton().Object());
    Expect([this] { return Menu::ScreenName() == "Game" && IsReadyForMove(Level()); }, "the level rests");
    Tap(*NextMove(Level()));
    Expect([this] { return IsReadyForMove(Level()); }, "the card has landed");
    return Level().Object();
  }
  SceneObject& ShowOffer(const std::string& id) {
    for (const auto& offer :
         ConfiguredItems<QuorvelOffer>(*Lookups::Configuration(), &GameConfigData::offers)) {
      if (offer->id != id) continue;
      // The offer is shown directly and not through a trigger, so its saved state has to be
      // assigned and made available first.
      OfferSetting& state = Lookups::Settings().Offers->Item(*offer);
      state.Assign(*offer);
      state.MakeAvailable(*offer);
      DataFramework::Instance()->TriggerManager().Offers().ShowOffer({offer, &state}, Placements::MenuButton);
      Rest(3);
    }
    return PopupManager::Instance().GetCurrentPopup()->Object();
  }
};

TEST_F(Sellers, TakeWhatTheirButtonsShowWhenNewPricesCome) {
  // Price and Button are paths below the object that Open returns; where one is null, that object
  // itself serves. "undo" gives only Price, so its label is read but the click goes to the
  // returned button.
  struct Seller {
    const char* Name;
    GoodTypes Money;
    std::function<SceneObject*()> Open;              // answers the button,
    const char *Price = nullptr, *Button = nullptr;  // or what they stand in
  };
  const auto priceButton = [](SceneObject& popup) { return &popup.AllBelow<PriceButton>().at(0)->Object(); };
  const auto shop = std::make_shared<ShopPopupData>();
  const Seller sellers[] = {
      {"offer", GoodTypes::Gold, [&] { return priceButton(ShowOffer("helpingHands")); }},
      {"shop", GoodTypes::Diamond, [&] { return priceButton(Open<PopupShop>(shop)); }},
      {"pass in the shop", GoodTypes::Diamond,
       [&] { return &Open<PopupShop>(shop).AllBelow<CustomShopItem>().at(0)->Object(); }, "pricetag",
       "buyButton"},
      {"gem shop", GoodTypes::Diamond, [&] { return priceButton(Open<PopupGemShop>(shop)); }},
      {"pass", GoodTypes::Diamond,
       [&] { return priceButton(Open<PopUpBattlePassPurchase>(std::make_shared<BattlePassData>())); }},
      {"piggy", GoodTypes::Diamond,
       [&] { return priceButton(Open<PopupPiggyBankStatus>(std::make_shared<PiggyData>())); }},
      {"missions", GoodTypes::Gold,
       [&] {
         SceneObject& popup = Open<PopupMissions>(std::make_shared<MissionsPopupData>());
         return &popup.AllBelow<MissionView>().at(0)->ChangeButton().Object();
       }},
      {"Play after a level", GoodTypes::Gold,
       [&] {
         MapsPage::Instance()->SetContainersFrozen(true);
         return &MapsPage::Instance()->GetContainer<PlayContainer>()->PlayButton().Object();
       },
       "bounce/levelLook/costText"},
      {"undo", GoodTypes::Gold, [&] { return EnterLevel().Find("hud/safe/undo/undoButton"); },
       "price/buttonText"},
      {"wildcard", GoodTypes::Gold, [&] { return EnterLevel().Find("hud/safe/wildcard/addWildcardButton"); },
       "price/buttonText"},
  };
  MenuScene::TakeDailyReward();  // else the missions wait for the next day
  AlbumSwitch::AdoptConfigured();
  AlbumSwitch::Begin();
  for (const Seller& seller : sellers) {
    SCOPED_TRACE(seller.Name);
    LetOldPricesCome();
    BeginPassAndPiggy();
    SceneObject& place = *seller.Open();
    const SceneObject &price = seller.Price ? *place.Find(seller.Price) : place,
                      &button = seller.Button ? *place.Find(seller.Button) : place;
    // The money is counted after Open, because entering a level goes through the Play button,
    // which may itself cost gold.
    const int before = PriceOn(price), money = Lookups::Wallet().CountOf(seller.Money);
    LetNewPricesCome();
    // Reads the same object again without reopening the seller, so the new price has to reach what
    // is already on screen. If 40 turned into 160, the click below must take 160.
    const int now = PriceOn(price);
    EXPECT_GT(now, before);
    Look(std::string("seller-") + seller.Name);
    button.Get<UiButton>()->Click();
    Rest(3);
    EXPECT_EQ(money - Lookups::Wallet().CountOf(seller.Money), now);
    GoHome();
  }
}

}  // namespace
