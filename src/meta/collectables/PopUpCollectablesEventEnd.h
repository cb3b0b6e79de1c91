#pragma once

#include "engine/particles/ParticleSystem.h"
#include "meta/collectables/AlbumPopupData.h"
#include "meta/collectables/CollectableCardEffect.h"
#include "presentation/flow/ShowQueue.h"
#include "presentation/goods/GoodItem.h"
#include "presentation/popups/PopupOf.h"

namespace Quorvel {

// The farewell to an album: each theme shows once more what was found, and the stickers fly into a chest.
// What they bring is in the wallet; whoever opened this says how it is shown. A tap hurries it.
class PopUpCollectablesEventEnd : public PopupOf<PopupCollectablesEventEndData> {
  COMPONENT_BODY(PopUpCollectablesEventEnd)
 public:
  bool IsClosable() const override { return false; }
  void OnGetRewardsButtonClicked();
  void OnHurried() { show_.Hurry(); }
  void OnBookVanished() { fireworks_->Play(); }  // the clip calls it
  void PrewarmAssets(const PopupData& popupData, std::function<void()> onComplete) override;
  void ReleaseAssets() override;
  void Restore() override;

 protected:
  void OnFrame() override;

 private:
  void Fill(const PopupCollectablesEventEndData& data) override;
  Routine Play();
  Routine LoadLogo(int set);
  Routine ShowSet(int set);
  Routine PutIntoChest(int index, glm::vec2 place);  // the sticker of the page that is shown

  Handle<UiButton> getRewardsButton_;
  Handle<UiImage> logo_;
  Handle<SceneObject> header_, pivot_, book_, chest_;
  Handle<Animator> stage_;
  Handle<ParticleSystem> fireworks_;
  TemplateRef cardEffect_;
  std::shared_ptr<const PositionProvider> positionProvider_;
  std::shared_ptr<const View::AnimationValuesProvider> animProvider_;

  ShowQueue show_;
  std::shared_ptr<const CollectablesSetting> album_;
  CommandFactory showRewards_;
  std::vector<Handle<CollectableCardEffect>> collectableEffects_;
};

}  // namespace Quorvel
