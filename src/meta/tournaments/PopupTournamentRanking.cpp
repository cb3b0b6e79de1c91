/*
 * Shows the ranking of the running weekly tournament or of the one before, and switches between
 * them within the same popup. Fill settles the league, lets the base class fill in its part, and
 * then sets the pictures that PrewarmAssets has prepared. OnFrame fetches the pictures of the past
 * tournament in the background, and the button that leads there appears once they are cached. The
 * rankings themselves are read from what the servers object has cached.
 */
#include "meta/tournaments/PopupTournamentRanking.h"

#include "backend/AWSCognitoLambda.h"
#include "core/services/Localization.h"
#include "engine/Engine.h"
#include "framework/config/GameConfiguration.h"
#include "meta/tournaments/PopupTournamentInfo.h"
#include "meta/tournaments/TournamentMembers.h"
#include "meta/tournaments/TournamentsSetting.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "presentation/assets/SolitaireAddressableManager.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel {

COMPONENT(PopupTournamentRanking, BaseTournamentRanking,
          FIELDS(leaguesAssetProvider_, leagueNameText_, leagueIcon_, banner_, decoration_, scrollBackground_,
                 scrollFrame_, unrankedText_, lastTournamentButton_),
          METHODS(CallInfo, OnLastTournamentClicked))

bool PopupTournamentRanking::IsInTournamentEvent() const {
  return !IsPastResult() && Lookups::Configuration()->IsInTournament(false);
}
const TournamentData* PopupTournamentRanking::TournamentEvent() const {
  return Lookups::Configuration()->Tournament();
}
CurrentTournament& PopupTournamentRanking::MyTournament() const {
  return Lookups::Progress().Tournaments->CurrentWeekly;
}
std::shared_ptr<const LeagueRankingResult> PopupTournamentRanking::CachedRankingResult() const {
  return IsPastResult() ? Lookups::Servers().CachedLastLeagueTournamentRanking
                        : Lookups::Servers().CachedTournamentRanking;
}

// --- pictures

void PopupTournamentRanking::PrewarmAssets(const PopupData& popupData, std::function<void()> onComplete) {
  // The type comes from the ranking about to be shown, as the past tournament can be of another
  // type than the current one. Without a ranking the player's current tournament decides.
  const auto* data = dynamic_cast<const TournamentRankingData*>(popupData.get());
  const TournamentTypes type =
      data && data->leagueRanking ? data->leagueRanking->tournamentType : MyTournament().TournamentType();
  if (!TournamentAddressable::HasSkin(type)) return onComplete();
  pictures_.emplace(type);
  pictures_->Prewarm(TournamentAddressable::Popups::Rankings, std::move(onComplete));
}

void PopupTournamentRanking::ReleaseAssets() {
  if (pictures_) pictures_->Release(TournamentAddressable::Popups::Rankings);
  pictures_.reset();
}

// --- what it shows

void PopupTournamentRanking::Fill(const TournamentRankingData& data) {
  // Comes before the base class, because FillRow hands league_ to each row and ShowLeague is what
  // sets it.
  ShowLeague(data.leagueRanking.get());
  BaseTournamentRanking::Fill(data);
  lastTournamentButton_->SetText(Translate(IsPastResult() ? BackLocTag : PastTournamentLocTag));
  ShowPastButton();
  // Without a skin there are no addresses, and the scroll sprites are left as they are too.
  if (!pictures_) return;
  const auto& looks = leaguesAssetProvider_->GetTournamentAsset(Type());
  scrollBackground_->SetSprite(looks.rankingScrollBackground);
  scrollFrame_->SetSprite(looks.rankingScrollFrame);
  SolitaireAddressableManager& remote = Lookups::Assets();
  remote.LoadOnImage(pictures_->BannerAddress(), banner_);
  remote.LoadOnImage(pictures_->RankingDecoAddress(), decoration_);
}

void PopupTournamentRanking::ShowLeague(const LeagueRankingResult* leaderboard) {
  // A negative rank means the player has no place in this ranking, and his league is then taken
  // from his own tournament.
  const bool isRanked = leaderboard && leaderboard->ownEntry.rank >= 0;
  const int league = isRanked ? leaderboard->leagueDefinition.leagueId : MyTournament().LeagueId();
  // Kept within the enum before it serves to look up a name and an icon: -1 becomes league 0, and
  // a number above Platinum becomes Platinum.
  league_ = static_cast<LeagueType>(std::clamp(league, 0, static_cast<int>(LeagueType::Platinum)));
  leagueNameText_->SetText(Translate(fmt::format("league_{}", NameOf(league_))));
  leagueIcon_->SetSprite(leaguesAssetProvider_->GetLeagueAsset(league_).icon);
}

void PopupTournamentRanking::FillRow(SceneObject& row, const LeagueUserProfile& profile,
                                     const LeagueDefinition& league) {
  const auto reward = RewardOfRank(*Lookups::Configuration(), league, profile.rank);
  row.Get<TournamentUserMember>()->SetMemberProfile(profile, profile.rank, reward,
                                                    MovementOf(league, profile.rank), Type(), league_);
}

// --- the tournament before

bool PopupTournamentRanking::CanShowPast() const {
  const auto& past = Lookups::Servers().CachedLastLeagueTournamentRanking;
  // While the past result is shown the button is the way back, so it stays whatever the cache
  // holds. Otherwise the player needs a place in the past ranking, and its pictures must be
  // cached.
  return IsPastResult() ||
         (past && past->ownEntry.rank >= 0 && TournamentAddressable(past->tournamentType).IsKnownAsCached());
}

// Until it is there, one download at a time.
void PopupTournamentRanking::FetchPastSkin() {
  const auto& past = Lookups::Servers().CachedLastLeagueTournamentRanking;
  const double now = GetEngine().UnscaledTime();
  if (!past || past->ownEntry.rank < 0 || now < nextSkinQuestion_ || !skinDownload_.IsDone()) return;
  // Called on every frame, so questions are kept two seconds apart: after one at 10.0 the next
  // comes at 12.0 at the earliest. Unscaled time keeps this pace even when game time is slowed.
  nextSkinQuestion_ = now + 2;
  const auto skin = std::make_shared<TournamentAddressable>(past->tournamentType);
  if (skin->CacheBundle(false, false)) return;
  skinDownload_ = Lookups::Assets()
                      .CacheBundles({skin}, AddressableManager::DefaultTimeout, true)
                      .value_or(AssetOperation());
}

void PopupTournamentRanking::OnFrame() {
  BaseTournamentRanking::OnFrame();
  FetchPastSkin();
  // The past ranking or its pictures can arrive while the popup is open. Comparing first means the
  // layout is touched only when the answer changes.
  if (lastTournamentButton_->Object().ActiveSelf() != CanShowPast()) ShowPastButton();
}

// Without it the list goes down to the end of the paper.
void PopupTournamentRanking::ShowPastButton() {
  lastTournamentButton_->Object().SetActive(CanShowPast());
  UiRect& list = *UiRect::Of(*rankedGO_);
  // The list's lower edge rises by the button's height and a gap of 24, so a button 100 high puts
  // it at 124. The left edge keeps its value.
  list.SetOffsetMin(
      {list.OffsetMin().x, CanShowPast() ? UiRect::Of(lastTournamentButton_->Object())->Size().y + 24 : 0});
}

// In this popup: a second one would have to wait for its end.
void PopupTournamentRanking::OnLastTournamentClicked() {
  const auto other = std::make_shared<TournamentRankingData>();
  other->isPastResult = !IsPastResult();
  other->leagueRanking = other->isPastResult ? Lookups::Servers().CachedLastLeagueTournamentRanking
                                             : Lookups::Servers().CachedTournamentRanking;
  // Leaving has to be decided before the list is cleared and the pictures are released, or the
  // popup would close with its content gone.
  if (!other->isPastResult && !MyTournament().IsModified()) return OnCloseButtonClicked();
  rankingScrollView_->Clear(leagueMemberItems_);
  // Must come before PrewarmAssets, which writes the new addresses over the old ones, after which
  // the old pictures could no longer be released. Fill then follows at once, without waiting for
  // the new pictures.
  ReleaseAssets();
  PrewarmAssets(other, [] {});  // the other tournament has a banner of its own
  Fill(*other);
}

void PopupTournamentRanking::CallInfo() {
  // Looked up by Type(), as for the rows, and not taken from the running tournament. If the
  // configuration doesn't have it, no popup opens.
  const TournamentData* tournament = Lookups::Configuration()->tournaments.Find(Type());
  if (!tournament) return;
  const auto data = std::make_shared<TournamentPopupData>();
  data->tournament = *tournament;
  PopupManager::Instance().ShowPopup<PopupTournamentInfo>(data);
}

}  // namespace Quorvel
