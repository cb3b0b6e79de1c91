#include "debug/previews/DebugPopupPreviews.h"

#include "core/extension/DateTimeExtension.h"
#include "core/services/Localization.h"
#include "debug/DebugMenu.h"
#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "framework/MainThreadDispatcher.h"
#include "meta/account/PopupLanguages.h"
#include "meta/account/PopupSurveyCI.h"
#include "meta/daily/PopupDailyReward.h"
#include "meta/piggy/PopupPiggyBankReceivedGoods.h"
#include "meta/referral/ReferralHelper.h"
#include "meta/rewards/PopupGoodsReceived.h"
#include "meta/tournaments/CrownRunPopups.h"
#include "meta/tournaments/PopupCrownRunEnd.h"
#include "meta/tournaments/PopupHallOfFame.h"
#include "meta/tournaments/PopupTournamentEnd.h"
#include "meta/tournaments/PopupTournamentInfo.h"
#include "meta/tournaments/PopupTournamentLeagueChange.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"
#include "player/UserSettings.h"
#include "presentation/flow/Busy.h"
#include "presentation/flow/ShowAndWait.h"
#include "presentation/popups/PopupVersionUpdate.h"
#include "ui/map/CrownRunContainer.h"
#include "ui/map/MapsPage.h"
#include "ui/map/PopupWorldOverview.h"

namespace Quorvel {

COMPONENT(DebugPopupPreviews, Component, FIELDS((formToggle_, MayBeUnbound)),
          METHODS(ShowTournamentEntryPopup, TournamentEnd, ChangeLeaguePopup, ShowCrownRunEnd,
                  ShowHallOfFamePopup, ShowOvertakePopup, ShowNameChangePopup, PiggyReceivedGoods,
                  ShowOutdatedVersionUpdatePopup, ShowDeprecatedVersionUpdatePopup, ShowSurveyPopup,
                  ShowPreRegisterPopup, ShowDailyRewardsPopup, ShowGenericPushNotification, ShowLanguages))

namespace {

TournamentTypes TypeOfTournament() {
  const TournamentData* tournament = Lookups::Configuration()->Tournament();
  return tournament && tournament->tournamentInfo ? tournament->tournamentInfo->type
                                                  : TournamentTypes::UserWeeklyFlowerFestival;
}

LeagueUserProfile Somebody(std::string name, int avatar, int score) {
  LeagueUserProfile profile;
  profile.name = std::move(name);
  profile.avatarId = avatar;
  profile.score = score;
  return profile;
}

void ChangeWallet(const Goods& goods, int sign) {
  if (DataFramework::IsNull()) return;
  for (const auto& [good, amount] : goods) {
    Lookups::Wallet()[good].Add(sign * amount);
  }
}
std::vector<std::weak_ptr<Busy>> loans;
Routine Lending(CommandDelegate popup, Goods goods) {
  const auto lent =
      std::make_shared<Busy>([&] { ChangeWallet(goods, 1); }, [goods] { ChangeWallet(goods, -1); });
  loans.push_back(lent);
  co_yield std::move(popup);
}

}  // namespace

// Below the open menu nobody would see the popup. What it shows the player has meanwhile: the counters to
// which it flies take it off what he owns.
template <class T>
void DebugPopupPreviews::Show(PopupData data, Goods lent) const {
  DebugMenu::CloseAbove(*this);
  RunBeyondScreen(Lending(ShowAndWait<T>(std::move(data)), std::move(lent)));  // the menu closes
}

// The tools hear of it before the services, which save the player.
void DebugPopupPreviews::OnQuit() {
  for (const auto& loan : std::exchange(loans, {})) {
    if (const auto lent = loan.lock()) lent->End();
  }
}

void DebugPopupPreviews::ShowLanguages() { Show<PopupLanguages>(); }
void DebugPopupPreviews::ShowTournamentEntryPopup() { Show<PopupTournamentEntry>(); }

void DebugPopupPreviews::TournamentEnd(Form isFirst) {
  const bool first = IsFirst(isFirst);
  auto data = std::make_shared<PopupTournamentEndPromotionData>();
  data->endData.tournamentRank = first ? 0 : 15;
  data->endData.tournamentScore = 318;
  data->endData.tournamentType = TypeOfTournament();
  data->bundle.goods = {
      {GoodTypes::FreePlay, first}, {GoodTypes::Gold, first ? 1000 : 10}, {GoodTypes::Wildcard, first}};
  data->showCongratulations = first;
  data->AfterAction = [self = Handle<DebugPopupPreviews>(this), first] {
    if (self) self->ChangeLeaguePopup(first);
  };
  Show<PopupTournamentEnd>(data, data->bundle.goods);
}

void DebugPopupPreviews::ChangeLeaguePopup(Form up) {
  auto data = std::make_shared<LeagueChangeData>();
  data->lastLeague = static_cast<LeagueType>(currentLeague_);
  currentLeague_ = std::clamp(currentLeague_ + (IsFirst(up) ? 1 : -1), 0, 4);
  data->newLeague = static_cast<LeagueType>(currentLeague_);
  data->tournament = TypeOfTournament();
  Show<PopupTournamentLeagueChange>(data);
}

void DebugPopupPreviews::ShowCrownRunEnd(Form isFirst) {
  const bool first = IsFirst(isFirst);
  auto data = std::make_shared<PopupTournamentEndData>();
  data->endData.tournamentRank = first ? 0 : 5;
  data->endData.tournamentScore = 318;
  data->endData.hallOfFameEntry.emplace();
  data->endData.hallOfFameEntry->profile = Somebody("The Champion", 10, 100500);
  data->endData.hallOfFameEntry->royalTitle = RoyalTitle::Queen;
  data->bundle.goods = {{GoodTypes::Diamond, first ? 100 : 20},
                        {GoodTypes::FreePlay, first},
                        {GoodTypes::Gold, first ? 1000 : 0},
                        {GoodTypes::Wildcard, first}};
  data->AfterAction = [] {
    auto overview = std::make_shared<WorldOverviewData>();
    overview->transition = WorldOverviewData::TransitionSource::CrownRunEnd;
    overview->onAnimationEndedCallback = [] {
      if (auto* button = MapsPage::Find<CrownRunContainer>()) button->TryActivateAndUpdate(false);
    };
    RunBeyondScreen(ShowAndWait<PopupWorldOverview>(overview));
  };
  Show<PopupCrownRunEnd>(data, data->bundle.goods);
}

void DebugPopupPreviews::ShowHallOfFamePopup() {
  constexpr const char* leaderboard = "0_1_5036_0_0";
  auto data = std::make_shared<PopupHallOfFameData>();
  data->showTitleChoice = true;
  data->crownEndData = {.tournamentGiftRank = 0,
                        .tournamentRank = 0,
                        .tournamentScore = 0,
                        .leaderboardId = leaderboard,
                        .tournamentType = TournamentTypes::UserCrownRun};
  data->crownEndData.hallOfFameEntry = HallOfFameEntry{.profile = LeagueUserProfile::GetMyLeagueUserProfile(),
                                                       .entryTimestamp = Extension::ToUnixMS(UtcNow()),
                                                       .leaderboardId = leaderboard};
  Show<PopupHallOfFame>(data);
}

void DebugPopupPreviews::ShowOvertakePopup() {
  auto data = std::make_shared<LeaderChangeData>();
  data->newLeader = Somebody("New Leader 1000", 1, 1000);
  data->oldLeader = Somebody("Old Leader 999", 3, 999);
  Show<PopupCrownRunLeaderChange>(data);
}

void DebugPopupPreviews::ShowNameChangePopup() { Show<PopupChampionsLeagueToCrownRunNameChange>(); }

void DebugPopupPreviews::PiggyReceivedGoods(Form full) {
  auto data = std::make_shared<BoughtPiggyData>();
  data->minGold = 10000;
  data->fullGold = 50000;
  data->currentGold = IsFirst(full) ? data->fullGold : data->minGold;
  data->boughtBundle.goods = {{GoodTypes::FreePlay, 1},
                              {GoodTypes::Gold, data->currentGold},
                              {GoodTypes::Wildcard, 1},
                              {GoodTypes::Undo, 1}};
  Show<PopupPiggyBankReceivedGoods>(data, data->boughtBundle.goods);
}

void DebugPopupPreviews::ShowOutdatedVersionUpdatePopup() {
  Show<PopupVersionUpdate>(std::make_shared<VersionUpdateData>(VersionStatus::RunningButNewVersionAvailable));
}
void DebugPopupPreviews::ShowDeprecatedVersionUpdatePopup() {
  Show<PopupVersionUpdate>(std::make_shared<VersionUpdateData>(VersionStatus::Deprecated));
}

void DebugPopupPreviews::ShowSurveyPopup() {
  DataFramework::Instance()->ReferralHelper().ShareReferralLink(ShareType::Other);
  auto data = std::make_shared<SurveyCIData>();
  data->id = "id";
  data->link = "link";
  auto& seenOnes = Lookups::Settings().SeenSurveys;  // players see each survey once
  std::vector<std::string> seen = seenOnes.ParsedValue();
  std::erase(seen, data->id);
  seenOnes.SetParsedValue(std::move(seen));
  Show<PopupSurveyCI>(data);
}

void DebugPopupPreviews::ShowPreRegisterPopup() {
  const auto data = std::make_shared<GoodsReceivedData>();
  data->headerText = Translate("pu_gift_prereg_header");
  data->goods = {{GoodTypes::Gold, 2000}};
  Show<PopupGoodsReceived>(data, data->goods);
}

void DebugPopupPreviews::ShowDailyRewardsPopup() {
  auto data = std::make_shared<DailyRewardData>();
  data->headerText = Translate("inbox_daily_login");
  data->receivedBundle.emplace().goods = {{GoodTypes::Gold, 2000}};
  Show<PopupDailyReward>(data, data->receivedBundle->goods);
}

void DebugPopupPreviews::ShowGenericPushNotification() {
  auto data = std::make_shared<GoodsReceivedPushData>();
  data->pushText = "Generic push notification";
  data->pushGood = {GoodTypes::Gold, 1};
  Show<PushGoodsReceived>(data, {data->pushGood});
}

}  // namespace Quorvel
