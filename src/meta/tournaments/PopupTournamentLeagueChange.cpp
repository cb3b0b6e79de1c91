/*
 * Plays the move from one league to another as a queue of animated steps. Fill puts everything in
 * its starting place through Arrange, then queues the steps that ChangeBadge and ShowPlayer build,
 * and OnFrame drives them with the frame time. The value called side carries the direction through
 * all of them: 1 for a promotion, when new things come from positive x, and -1 for a demotion.
 * Silence lasts from Fill until the last step, or until the popup has faded out if that comes
 * first.
 */
#include "meta/tournaments/PopupTournamentLeagueChange.h"

#include "commands/ColorTweens.h"
#include "commands/RectTweens.h"
#include "core/services/Localization.h"
#include "core/types/Sounds.h"
#include "engine/Engine.h"
#include "presentation/audio/Silence.h"

namespace Quorvel {

COMPONENT(PopupTournamentLeagueChange, PopupBase,
          FIELDS(leaguesAssetsProvider_, popupPanel_, leaguesText_, nextLeaguesText_, flowText_,
                 congratulationsText_, leaguesPanel_, playerImagePanel_, allBadges_, shine_, shineBand_,
                 playerImage_, playerImageHighlight_, mainHighlight_, mainHighlight2_, panelItemsSpace_,
                 outOfPopupSpace_, smallBadgeScale_, darkenLeagueColor_))

namespace {

const Color unseen{1, 1, 1, 0}, bright{1, 1, 1, 1};

// Also brings y to 0, so it suits only things that rest at height 0. Labels go through
// SlideLabelTo.
CommandDelegate SlideTo(Handle<UiRect> rect, float x, double duration, CommandEase ease) {
  return Commands::ChangeTo(ToAnchorRef(rect), glm::vec2(x, 0), duration, std::move(ease));
}
CommandDelegate SlideLabelTo(Handle<Label> label, float x, double duration) {
  // The label's height is read when the command is built and used as its target, so that only x
  // changes.
  const Handle<UiRect> rect = UiRect::Of(label->Object());
  return Commands::ChangeTo(ToAnchorRef(rect), glm::vec2(x, rect->AnchoredPosition().y), duration,
                            Ease::InOutSin());
}
CommandDelegate Turn(Handle<UiImage> image, float degrees, double duration) {
  return Commands::ChangeBy(ToEulerRef(image->Object(), &glm::vec3::z), degrees, duration);
}

}  // namespace

float PopupTournamentLeagueChange::StripAt(LeagueType league) const {
  // The strip moves against the league's number to bring its badge to the middle: with a space of
  // 380, league 0 gives 760, league 2 gives 0 and league 4 gives -760.
  return panelItemsSpace_ * static_cast<float>(2 - static_cast<int>(league));  // the middle one of five
}

void PopupTournamentLeagueChange::Fill(const LeagueChangeData& data) {
  silence_ = HoldSilence();
  const bool isPromotion = data.lastLeague < data.newLeague;
  const float side = isPromotion ? 1 : -1;  // from where the next things come
  Arrange(data, side);
  PlayAudio(isPromotion ? SoundEffectType::TournamentRankUp : SoundEffectType::TournamentRankDown);
  show_ = std::make_shared<CommandQueue>();
  // The steps are built now but run later, one after another, so they must not count on anything
  // Arrange has yet to set.
  for (CommandDelegate step :
       {Commands::WaitForSeconds(1.2), ChangeBadge(data.lastLeague, data.newLeague, side),
        ShowPlayer(data.newLeague, side), Commands::WaitForSeconds(1.5)})
    show_->Enqueue(Commands::MayFail("league change", std::move(step)));
  // Ends the silence once the show is over, even while the popup stays open. If it is closed
  // sooner, this step never runs and OnFadedOut does it.
  show_->Enqueue(Commands::Do([this] { silence_.End(); }));
}

void PopupTournamentLeagueChange::Arrange(const LeagueChangeData& data, float side) {
  const bool isPromotion = side > 0;
  flowText_->SetText(Translate(isPromotion ? PromotedLocTag : DemotedLocTag));
  congratulationsText_->SetText(
      Translate(isPromotion ? "pu_tournament_congratulations" : "pu_tournament_keepTrying"));
  const auto& looks = leaguesAssetsProvider_->GetTournamentAsset(data.tournament);
  popupPanel_->SetSprite(looks.popupPanel);
  flowText_->SetTint(looks.accentTextColor);
  congratulationsText_->SetTint(looks.accentTextColor);
  const auto name = [&](Label& label, LeagueType league, float x) {
    label.SetText(Translate(fmt::format("league_{}", NameOf(league))));
    label.SetTint(leaguesAssetsProvider_->GetLeagueAsset(league).headerColor);
    UiRect& rect = *UiRect::Of(label.Object());
    rect.SetAnchoredPosition({x, rect.AnchoredPosition().y});
  };
  name(*leaguesText_, data.lastLeague, 0);
  // The next name waits out of sight on the side it will come from, at 1200 for a promotion and
  // -1200 for a demotion, until ChangeBadge slides it to 0.
  name(*nextLeaguesText_, data.newLeague, side * outOfPopupSpace_);

  leaguesPanel_->SetAnchoredPosition({StripAt(data.lastLeague), 0});
  for (std::size_t i = 0; i < allBadges_.size(); ++i) {
    // The index is taken as the league's number, so the badges must stand in the order of the
    // enum.
    const auto league = static_cast<LeagueType>(i);
    const bool isShown = league == data.lastLeague;
    allBadges_[i]->SetSprite(leaguesAssetsProvider_->GetLeagueAsset(league).icon);
    allBadges_[i]->SetTint(isShown ? bright : darkenLeagueColor_);
    allBadges_[i]->Object().SetLocalScale(glm::vec3(isShown ? 1 : smallBadgeScale_));
  }
  // Still the frame of the old league. ShowPlayer changes it in the middle of the show.
  playerImage_->SetMyFrameAndAvatar({}, {}, static_cast<int>(data.lastLeague));
  playerImagePanel_->SetAnchoredPosition({side * outOfPopupSpace_, 0});
  playerImagePanel_->Object().SetLocalScale(glm::vec3(1));
  shineBand_->SetAnchoredPosition({-outOfPopupSpace_, 0});
  for (const auto& light : {playerImageHighlight_, mainHighlight_, mainHighlight2_}) light->SetTint(unseen);
}

// The old badge grows dark and small, the new one comes into the light.
CommandDelegate PopupTournamentLeagueChange::ChangeBadge(LeagueType from, LeagueType to, float side) {
  using namespace Commands;
  // at() throws if a league has no badge in the list, instead of reading past its end.
  const Handle<UiImage> old = allBadges_.at(static_cast<std::size_t>(from)),
                        now = allBadges_.at(static_cast<std::size_t>(to));
  const auto sound = [=](SoundEffectType type) {
    return PlayAudio(type, {.Index = side > 0 ? 0 : 1});  // bells only for who is promoted
  };
  // Sounds aside, this takes 3 seconds: 0.3 for the old badge, 0.2 for the slide, 0.4 for the new
  // badge, 0.6 for its pulse, 1 for the shine and 0.5 of rest. The pulse and the flash beside it
  // both last 0.6, so a change to one calls for the same in the other.
  return Sequence(Parallel(ScaleTo(old->Object(), smallBadgeScale_, 0.3, Ease::InBounce()),
                           TintTo(old, darkenLeagueColor_, 0.3), sound(SoundEffectType::LeagueOldRank)),
                  Parallel(SlideTo(leaguesPanel_, StripAt(to), 0.2, Ease::InOutSin()),
                           SlideLabelTo(leaguesText_, -side * outOfPopupSpace_, 0.2),
                           SlideLabelTo(nextLeaguesText_, 0, 0.2)),
                  Parallel(ScaleTo(now->Object(), 1, 0.4, Ease::InSin()), TintTo(now, bright, 0.3),
                           sound(SoundEffectType::LeagueNewRank)),
                  Parallel(Sequence(ScaleTo(now->Object(), 1.1f, 0.2, Ease::OutSin()), WaitForSeconds(0.2),
                                    ScaleTo(now->Object(), 1, 0.2)),
                           Flash(45, 0.6)),
                  Shine(now), WaitForSeconds(0.5));
}

// A band of light runs over the badge.
CommandDelegate PopupTournamentLeagueChange::Shine(const Handle<UiImage>& badge) {
  // The mask hides the band beyond the badge's shape, so it has to travel only from -330 to 330.
  // Being constexpr, the value can be used in the lambda without a capture.
  constexpr float outside = 330;
  return Commands::Sequence(Commands::Do([this, badge] {
                              shine_->SetSprite(badge->GetSprite());
                              shineBand_->SetAnchoredPosition({-outside, 0});
                            }),
                            SlideTo(shineBand_, outside, 1, Ease::InOutSin()));
}

// The player takes its place, in the frame of his new league.
CommandDelegate PopupTournamentLeagueChange::ShowPlayer(LeagueType league, float side) {
  using namespace Commands;
  const Handle<SceneObject> panel = playerImagePanel_->Object();
  // The strip goes two badge spaces further than the popup's edge needs. On a promotion it ends at
  // -1960, so even a badge 760 to the right of its middle ends at -1200, out of sight.
  return Sequence(
      PlayAudio(SoundEffectType::LeagueSwipePlayer),
      SlideTo(leaguesPanel_, -side * (outOfPopupSpace_ + 2 * panelItemsSpace_), 0.3, Ease::OutCubic()),
      SlideTo(playerImagePanel_, 0, 0.3, Ease::OutBounce()),
      Parallel(ScaleTo(panel, 1.8f, 0.4, Ease::OutSin()), TintTo(playerImageHighlight_, bright, 0.3)),
      Do([player = playerImage_, league] {
        // This runs long after it was built, so the image is checked again. The frame changes
        // while the highlight is at its brightest.
        if (player) player->SetMyFrameAndAvatar({}, {}, static_cast<int>(league));
      }),
      Parallel(ScaleTo(panel, 2, 0.1, Ease::OutSin()), TintTo(playerImageHighlight_, unseen, 0.02),
               Flash(30, 0.4)));
}

CommandDelegate PopupTournamentLeagueChange::Flash(float angle, double turning) {
  using namespace Commands;
  // The light comes up, stays and fades for a third of the time each, so that it ends together
  // with the turn: a turning of 0.6 gives 0.2 for each part.
  const auto shine = [&](const Handle<UiImage>& light, float degrees) {
    return Parallel(Turn(light, degrees, turning),
                    Sequence(TintTo(light, bright, turning / 3), WaitForSeconds(turning / 3),
                             TintTo(light, unseen, turning / 3)));
  };
  return Parallel(shine(mainHighlight_, angle), shine(mainHighlight2_, -angle));
}

void PopupTournamentLeagueChange::OnFrame() {
  // The copy keeps the queue alive during Update, should a step lead to show_ being reset.
  if (const auto show = show_) show->Update(GetEngine().DeltaTime());
}

void PopupTournamentLeagueChange::OnCloseButtonClicked() {
  // A refused close must leave the show running, so the queue is dropped only after this check.
  if (!MayClose()) return;
  show_.reset();
  PopupBase::OnCloseButtonClicked();
}

void PopupTournamentLeagueChange::OnFadedOut() {
  // Needed here too, for a popup that fades out without its close button.
  show_.reset();
  silence_.End();
}

}  // namespace Quorvel
