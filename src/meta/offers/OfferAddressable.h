#pragma once

#include "engine/ui/UiImage.h"
#include "meta/offers/QuorvelOffer.h"
#include "presentation/assets/BaseAddressable.h"

namespace Quorvel {

class AddressableManager;
class Label;
class PopupBase;

// What screens show of a skin. No kind of offer has all of them.
enum class OfferPicture {
  OfferMenuIcon,
  OfferWarning,
  OfferPopup,
  OfferPanel,
  LadderOfferBackground,
  LadderOfferScrollViewMask,
  LadderOfferForeground,
  LadderOfferCelebration,
  LadderOfferKeyFull,
  LadderOfferTitle,
  LadderOfferHeaderMask,
  OfferForeground,
  OfferTitle,
  StockBadge,
  DiscountBadge,
  DiscountBadgeTop,
  DiscountBadgeMiddle,
  DiscountBadgeBottom,
  TimerBG,
  TimerClock,
  ProductBackground,
  ProductFrame,
  PanelBG,
  AmountPanel,
  Ray,
  GoldTag,
  PurpleTag,
  LockTop,
  LockBottom,
  Panel,
  PanelGold,
  Arrow,
  CheckMark
};

// Texts whose letters a skin may paint.
enum class OfferFont { Header, SubHeadline, Price, Bonus, ItemAmount, Timer };

// The skin of an offer: the kind of offer names its folder. Single, double, triple and snake offers keep most
// of their pictures in an atlas.
class OfferAddressable : public BaseAddressable {
 public:
  OfferAddressable(OfferType type, const std::string& skin);
  // The skin that the player got for it, else its first one. None for an offer without a skin.
  static std::shared_ptr<OfferAddressable> Get(const QuorvelOffer& offer);

  const std::string& OfferName() const { return offerName_; }
  std::string KeyOf(OfferPicture picture) const;
  std::optional<OfferPicture> GetDiscountBadge(int bundle) const;  // by its place; none behind the third
  std::string OfferCustomSkinCompositionTemplateAddress() const;   // rows of its own for the bundles

  // Without that picture in the skin the image stays hidden, and also when it arrives after this show of the
  // popup: the next one may be of another offer.
  void LoadOnImage(OfferPicture picture, const Handle<UiImage>& image, const PopupBase& popup) const;
  // Those of them that the skin has. Called back also when they can't be loaded.
  void LoadAhead(std::initializer_list<OfferPicture> pictures, std::function<void()> onEnd) const;
  // Without that picture in the skin the image keeps its own.
  void Replace(OfferPicture picture, const Handle<UiImage>& image) const;
  // Letters that the skin doesn't paint keep their style.
  void LoadFont(OfferFont font, Handle<Label> text) const;

  std::vector<std::string> MandatoryAddresses() const;
  std::vector<std::string> OptionalAddresses() const;
  std::vector<std::string> AssetAddresses() const override;
  std::vector<std::string> AdditionalAddresses() const override;
  // What only its popup shows; the button on the map keeps its picture.
  void ReleasePopupAssets(AddressableManager& manager) const;

 private:
  bool HasAtlas() const;
  bool Has(OfferPicture picture) const;

  OfferType type_;
  std::string offerName_;
};

}  // namespace Quorvel
