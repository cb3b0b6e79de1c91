/*
 * Draws one row of the pass page: a level with its free and paid reward, its icon, curtain and
 * ropes. InitUI lays the row out for a level and passes the page on to the two buttons, and Show
 * then sets the resting picture from a BattlePassLook. PlayUnlock and PlayRope animate from that
 * picture, switching on the parts they move before they fire the trigger. The rewards' own states
 * are left to the buttons.
 */
#include "meta/battlepass/BattlePassStageUI.h"

#include "engine/ui/LayoutGroup.h"
#include "meta/battlepass/BattlePass.h"
#include "meta/battlepass/PopupBattlePassPage.h"

namespace Quorvel {

COMPONENT(BattlePassStageUI, Component,
          FIELDS(freeButtonUI_, paidButtonUI_, levelIconRoot_, curtainParent_, activeLevelIcon_,
                 inActiveLevelIcon_, backgroundSprite_, curtainLeftSprite_, curtainRightSprite_,
                 spotlightSprite_, rope1Sprite_, rope2Sprite_, ropeEndSprite_, levelIconText_,
                 stageAnimator_))

namespace {

constexpr float rowHeight = 326, finalRowHeight = 450;  // for the largest chests
// Taken off the row's height for the buttons: 326 - 36 = 290, and 450 - 36 = 414 in the final row.
constexpr float borders = 36;

}  // namespace

void BattlePassStageUI::InitUI(int level, PopupBattlePassPage& page) {
  level_ = level;
  const BattlePass& pass = page.Pass();
  const bool isFinal = level == pass.MaxLevel();
  // Ordinary levels have both buttons; only the final one may lack a side. If it lacks both, the
  // whole row is hidden.
  const bool hasFree = !isFinal || !pass.FinalRewardId(false).empty();
  const bool hasPaid = !isFinal || !pass.FinalRewardId(true).empty();
  Object().SetActive(hasFree || hasPaid);
  auto& layout = *Object().Get<LayoutElement>();
  // Changes the height alone and keeps the width that the layout had.
  layout.SetPreferred({layout.Preferred().x, isFinal ? finalRowHeight : rowHeight});
  for (const auto& button : {freeButtonUI_, paidButtonUI_})
    UiRect::Of(button->Object())->SetSize(1, layout.Preferred().y - borders);
  levelIconText_->SetText(fmt::format("{}", level));
  levelIconRoot_->SetActive(!isFinal);
  freeButtonUI_->Object().SetActive(hasFree);
  paidButtonUI_->Object().SetActive(hasPaid);
  if (hasFree) freeButtonUI_->InitUI(level, false, page);
  if (hasPaid) paidButtonUI_->InitUI(level, true, page);
  LoadAssets(page.Skin());
}

void BattlePassStageUI::LoadAssets(const BattlePassAddressable& skin) {
  using enum BattlePassAddressable::Picture;
  skin.LoadOnImage(SegmentsStage, backgroundSprite_);
  skin.LoadOnImage(CurtainLeft, curtainLeftSprite_);
  skin.LoadOnImage(CurtainRight, curtainRightSprite_);
  skin.LoadOnImage(CurtainSpotLight, spotlightSprite_);
  skin.LoadOnImage(Rope, rope1Sprite_);
  skin.LoadOnImage(Rope, rope2Sprite_);
  skin.LoadOnImage(RopeEnd, ropeEndSprite_);
  skin.LoadOnImage(ActiveStageLevel, activeLevelIcon_);
  skin.LoadOnImage(InActiveStageLevel, inActiveLevelIcon_);
}

void BattlePassStageUI::Show(const BattlePassLook& look) {
  // With level 5 of 10 being filled, row 4 shows the active icon and both ropes. Row 5 keeps its
  // curtain and gets the spotlight, the first rope and the rope's end, while row 6 has only the
  // curtain and the inactive icon. At level 10 of 10 every row is reached, and the last one ends
  // the rope without a spotlight.
  const bool isFinal = level_ == look.MaxLevel, isNext = level_ == look.CurrentLevel;
  const bool isReached = look.IsReached(level_);
  stageAnimator_->ResetTriggers();
  stageAnimator_->Play("Rest");
  activeLevelIcon_->Object().SetActive(isReached);
  inActiveLevelIcon_->Object().SetActive(!isReached);
  curtainParent_->SetActive(!isReached);
  spotlightSprite_->Object().SetActive(isNext && !isReached);
  rope1Sprite_->Object().SetActive(isReached || isNext);
  // The second rope leads on to the next row, so the final one has none.
  rope2Sprite_->Object().SetActive(isReached && !isFinal);
  ropeEndSprite_->Object().SetActive(isNext);
  freeButtonUI_->Show(look);
  paidButtonUI_->Show(look);
}

void BattlePassStageUI::PlayUnlock(const BattlePassLook& look) {
  // These may be off from the last Show, and the animation needs them visible. The curtain is left
  // as it was, and the next Show for a reached level removes it.
  for (const auto& image : {activeLevelIcon_, rope1Sprite_, rope2Sprite_}) image->Object().SetActive(true);
  stageAnimator_->SetTrigger(TriggerUnlockStage);
  freeButtonUI_->PlayUnlockNewStage(look);
  paidButtonUI_->PlayUnlockNewStage(look);
}

void BattlePassStageUI::PlayRope() {
  // The same parts that Show turns on for the level being filled, so the row already matches that
  // state when the animation ends.
  for (const auto& image : {spotlightSprite_, rope1Sprite_, ropeEndSprite_}) image->Object().SetActive(true);
  stageAnimator_->SetTrigger(TriggerUnlockStageRope);
}

// Only the paid side can be under the golden lock.
void BattlePassStageUI::PlayTicketUnlock() { paidButtonUI_->PlayTicketUnlock(); }

void BattlePassStageUI::ResetUI() {
  freeButtonUI_->ResetUI();
  paidButtonUI_->ResetUI();
}

}  // namespace Quorvel
