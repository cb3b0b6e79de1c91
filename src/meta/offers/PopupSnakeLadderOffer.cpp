#include "meta/offers/PopupSnakeLadderOffer.h"

#include "commands/TransformTweens.h"
#include "core/types/Sounds.h"
#include "meta/offers/OfferAddressable.h"
#include "meta/offers/OfferSetting.h"

namespace Quorvel {

COMPONENT(PopupSnakeLadderOffer, PopupBaseOffer, FIELDS(arrows_))

// One more than there are places waits, unseen, behind the last of them.
std::vector<std::string> PopupSnakeLadderOffer::ShownBundles() const {
  std::vector<std::string> ids = PopupBaseOffer::ShownBundles();
  std::erase_if(ids,
                [this](const std::string& id) { return Data().offerSetting->Find(id)->Stock.Value() < 1; });
  if (ids.size() > Places().size() + 1) ids.resize(Places().size() + 1);
  return ids;
}

void PopupSnakeLadderOffer::RebuildView() {
  PopupBaseOffer::RebuildView();
  for (std::size_t i = 0; i < List().Count(); ++i) {
    List()[i].SetLocalScale(glm::vec3(1));
    if (i >= Places().size()) List()[i].SetActive(false);
  }
  for (std::size_t i = 0; i < arrows_.size(); ++i) {
    arrows_[i]->Object().SetActive(i + 1 < List().Count());
    arrows_[i]->Object().SetLocalScale(glm::vec3(1));
  }
}

void PopupSnakeLadderOffer::ShowSkin(const OfferAddressable& skin) {
  PopupBaseOffer::ShowSkin(skin);
  for (const auto& arrow : arrows_) skin.Replace(OfferPicture::Arrow, arrow);
}

// The steps still show how it was before the purchase.
Routine PopupSnakeLadderOffer::AfterPurchase() {
  if (!Data().offerSetting->IsActive(*Data().offer)) {  // no other step opens
    co_yield Step(0).Complete();
    co_return;
  }
  const StockedBundleSetting* first = Data().offerSetting->Find(Step(0).BundleId());
  if (!first || first->Stock.Value() < 1) {
    CommandList goes{Step(0).Complete()};
    for (const auto& arrow : arrows_)  // the steps come through there
      goes.push_back(Commands::Delayed(0.6, Commands::ScaleTo(arrow->Object(), 0, 0.2, Ease::InBack())));
    co_yield Commands::Parallel(std::move(goes));
    if (List().Count() > 1) PlayAudio(SoundEffectType::LadderOfferLockOpen);
    CommandList moves;
    for (std::size_t place = 0; place + 1 < List().Count(); ++place) {
      SnakeLadderOfferGroup& step = Step(place + 1);
      moves.push_back(Commands::Delayed(MoveDelay * static_cast<double>(place),
                                        place + 1 == Places().size()
                                            ? step.MoveToFront(Places()[place])
                                            : step.Move(Places()[place], place == 0)));
    }
    co_yield Commands::Parallel(std::move(moves));
  }
  RebuildView();
}

}  // namespace Quorvel
