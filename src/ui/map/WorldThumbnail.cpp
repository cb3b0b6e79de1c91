#include "ui/map/WorldThumbnail.h"

#include "commands/TransformTweens.h"
#include "core/extension/Extensions.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "engine/Engine.h"
#include "engine/template/Template.h"
#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "player/Lookups.h"
#include "player/PathAddressable.h"
#include "presentation/assets/SolitaireAddressableManager.h"

namespace Quorvel {

COMPONENT(WorldThumbnail, Component,
          FIELDS(thumbnailImage_, goldenBorder_, fillBar_, content_, lock_, tick_, progress_, crown_,
                 spinner_, headerText_, worldNumberText_, progressText_, crownText_, transitionsAnimator_))

namespace {

constexpr double toCenter = 0.667, back = 0.333;
constexpr double completion = 2.833, unlocking = 1.783, openedRest = 1.917;

// What flies to the middle grows there; this is its scale in the list.
float AtHome(const SceneObject& center) { return 1 / center.LocalScale().x; }
CommandDelegate Fly(SceneObject& copy, const glm::vec3& place, float scale, double duration) {
  return Commands::Parallel(Commands::MoveTo(copy, place, duration, Ease::OutSin()),
                            Commands::ScaleTo(copy, scale, duration, Ease::OutSin()));
}

}  // namespace

std::string WorldThumbnail::NameOf(int world) {
  const std::string& term = Lookups::Configuration()->GetPathByIndex(world).locaTag;
  const std::string name = Translate(term);
  return name == term ? Extension::FormatWith(Translate("map_newWorld"), world + 1) : name;
}

void WorldThumbnail::OnWake() { transitionsAnimator_->SetKeepsStateWhileDisabled(true); }

void WorldThumbnail::UpdateContent(int world, const WorldState& player, bool isLast,
                                   const std::string& addressableName, const std::string& title,
                                   bool isGolden) {
  isLast_ = isLast;
  content_->SetActive(true);
  headerText_->SetText(title);
  PathPreviewAddressable pictures(isLast ? PathAddressable::CrownRunAddressable
                                         : std::string_view(addressableName));
  if (!Lookups::Assets().HasKey(pictures.Address()))  // as the map shows a world whose own haven't come yet
    pictures = PathPreviewAddressable(PathAddressable::FirstWorldName);
  lockedArt_ = pictures.GamePreviewBackgroundSpriteAddress();
  unlockedArt_ = pictures.MenuPreviewBackgroundSpriteAddress();
  const bool isAhead = world > player.Current, isHere = world == player.Current;
  currentArt_ = isAhead ? lockedArt_ : unlockedArt_;
  goldenBorder_->SetEnabled(isGolden && !isLast);
  worldNumberText_->SetText(fmt::format("{}", world + 1));
  worldNumberText_->Object().SetActive(!isLast);

  const bool showsCrown = isLast && player.IsInCrownRun;
  crown_->SetActive(showsCrown);
  if (showsCrown) crownText_->SetText(Extension::AsGoldString(player.Completed));
  Show(isAhead || (isLast && !player.IsInCrownRun));
  tick_->SetActive(world < player.Current);
  progress_->SetActive(isHere && !isLast);
  const std::string progress = fmt::format("{}/{}", player.Completed, player.Total);
  progressText_->SetText(player.CountsStars ? Extension::AsAssetString(progress, SpriteAsset::StarScore)
                                            : progress);
  fillBar_->SetFillAmount(
      player.Total > 0 ? static_cast<float>(player.Completed) / static_cast<float>(player.Total) : 0);
}

void WorldThumbnail::Show(bool isLocked) {
  lock_->SetActive(isLocked);
  thumbnailImage_->SetSaturation(isLocked ? 0 : 1);
}

void WorldThumbnail::ShowLocked() {
  progress_->SetActive(false);
  crown_->SetActive(false);
  Show(true);
  ShowPicture(lockedArt_);
}

void WorldThumbnail::ShowPicture(const std::string& address) {
  const std::string other = std::exchange(currentArt_, address);
  LoadAsset();
  if (other != address && !other.empty() && DataFramework::IsNotNull())
    Lookups::Assets().ReleaseAssets(std::vector{other});
}

void WorldThumbnail::LoadAsset() {
  if (currentArt_.empty() || DataFramework::IsNull()) return;
  spinner_->SetActive(!thumbnailImage_->Object().ActiveSelf());
  Lookups::Assets().LoadAddressableAsset<SpriteRef>(
      currentArt_, [self = Handle<WorldThumbnail>(this), address = currentArt_](SpriteRef sprite) {
        if (!self || self->currentArt_ != address) return;
        self->thumbnailImage_->SetSprite(std::move(sprite));
        self->thumbnailImage_->Object().SetActive(true);
        self->spinner_->SetActive(false);
      });
}

void WorldThumbnail::UnloadAsset() {
  if (currentArt_.empty() || DataFramework::IsNull()) return;
  Lookups::Assets().ReleaseAssets(std::vector{currentArt_});
  thumbnailImage_->Object().SetActive(false);
}

// --- the change of worlds ---

Handle<WorldThumbnail> WorldThumbnail::FlyingCopy(SceneObject& center) {
  SceneObject& copy = Clone(Object(), &center);
  copy.SetPosition(Object().Position());
  copy.SetLocalScale(glm::vec3(AtHome(center)));
  auto* thumbnail = copy.Get<WorldThumbnail>();
  thumbnail->lockedArt_ = lockedArt_;
  thumbnail->unlockedArt_ = unlockedArt_;
  thumbnail->currentArt_ = currentArt_;
  thumbnail->isLast_ = isLast_;
  content_->SetActive(false);
  return thumbnail;
}

Routine WorldThumbnail::ShowComplete(Handle<SceneObject> center, std::function<void()> onWayBack) {
  progress_->SetActive(false);
  tick_->SetActive(false);
  const glm::vec3 home = Object().Position();
  const Handle<WorldThumbnail> copy = FlyingCopy(*center);
  copy->transitionsAnimator_->SetTrigger(worldCompleteAnimTrigger);
  co_yield Commands::Parallel(Fly(copy->Object(), center->Position(), 1, toCenter),
                              Commands::WaitForSeconds(completion));
  onWayBack();
  co_yield Fly(copy->Object(), home, AtHome(*center), back);
  tick_->SetActive(true);
  content_->SetActive(true);
  copy->Object().Destroy();
}

Routine WorldThumbnail::ShowOpen(Handle<SceneObject> center, std::function<void()> whenOpen) {
  const Handle<WorldThumbnail> copy = FlyingCopy(*center);
  copy->transitionsAnimator_->SetTrigger(worldUnlockAnimTigger);
  co_yield Commands::Parallel(Fly(copy->Object(), center->Position(), 1, toCenter),
                              Commands::WaitForSeconds(unlocking));
  for (const Handle<WorldThumbnail>& one : {Handle<WorldThumbnail>(this), copy}) {
    one->Show(false);
    one->ShowPicture(unlockedArt_);
  }
  co_yield Commands::WaitForSeconds(openedRest);
  whenOpen();  // the copy goes with the popup
}

}  // namespace Quorvel
