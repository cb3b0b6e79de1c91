#include "meta/offers/OfferAddressable.h"

#include "base/Text.h"
#include "engine/text/Label.h"
#include "meta/offers/OfferSetting.h"
#include "player/Lookups.h"
#include "player/UserSettings.h"
#include "presentation/assets/SolitaireAddressableManager.h"
#include "presentation/popups/PopupBase.h"

namespace Quorvel {

ENUM(OfferPicture, OfferMenuIcon, OfferWarning, OfferPopup, OfferPanel, LadderOfferBackground,
     LadderOfferScrollViewMask, LadderOfferForeground, LadderOfferCelebration, LadderOfferKeyFull,
     LadderOfferTitle, LadderOfferHeaderMask, OfferForeground, OfferTitle, StockBadge, DiscountBadge,
     DiscountBadgeTop, DiscountBadgeMiddle, DiscountBadgeBottom, TimerBG, TimerClock, ProductBackground,
     ProductFrame, PanelBG, AmountPanel, Ray, GoldTag, PurpleTag, LockTop, LockBottom, Panel, PanelGold,
     Arrow, CheckMark)
ENUM(OfferFont, Header, SubHeadline, Price, Bonus, ItemAmount, Timer)

namespace {

using enum OfferPicture;

struct Kind {
  std::string_view Folder;
  std::vector<OfferPicture> Mandatory, Optional;  // beside those that all have
};

const Kind& KindOf(OfferType type) {
  static const Kind standard{"StandardOffers", {OfferPopup}, {OfferPanel}},
      ladder{"LadderOffers",
             {LadderOfferBackground, LadderOfferScrollViewMask, LadderOfferForeground, LadderOfferCelebration,
              LadderOfferKeyFull},
             {}},
      single{"SingleOffers", {OfferPopup}, {}}, triple{"TrippleOffers", {OfferPopup}, {}},
      twin{"DoubleOffers", {OfferPopup}, {}},
      snake{"SnakeLadderOffers",
            {OfferPopup, GoldTag, PurpleTag, LockTop, Panel, LockBottom, PanelGold, Arrow},
            {}};
  switch (type) {
    case OfferType::Ladder:
    case OfferType::NewLadder:
      return ladder;
    case OfferType::Single:
      return single;
    case OfferType::Tripple:
      return triple;
    case OfferType::Double:
      return twin;
    case OfferType::SnakeLadder:
      return snake;
    case OfferType::Standard:
      break;
  }
  return standard;
}

float OutlineOf(OfferFont font) {  // em
  switch (font) {
    case OfferFont::Header:
      return 0.072f;
    case OfferFont::SubHeadline:
      return 0.063f;
    case OfferFont::Price:
    case OfferFont::Bonus:
      return 0.036f;
    case OfferFont::ItemAmount:
    case OfferFont::Timer:
      break;
  }
  return 0.054f;
}

}  // namespace

OfferAddressable::OfferAddressable(OfferType type, const std::string& skin)
    : BaseAddressable(fmt::format("{}/{}", KindOf(type).Folder, skin),
                      KindOf(type).Folder == "LadderOffers" && skin == "GenericLadder"),
      type_(type),
      offerName_(skin) {}

std::shared_ptr<OfferAddressable> OfferAddressable::Get(const QuorvelOffer& offer) {
  if (!offer.appearance || IsBlank(offer.appearance->Skin())) return nullptr;
  const std::string assigned = Lookups::HasPlayer() ? Lookups::Settings().Offers->SkinOf(offer) : "";
  return std::make_shared<OfferAddressable>(offer.Type(),
                                            assigned.empty() ? offer.appearance->Skin() : assigned);
}

// --- addresses

bool OfferAddressable::HasAtlas() const {
  return type_ == OfferType::Single || type_ == OfferType::Double || type_ == OfferType::Tripple ||
         type_ == OfferType::SnakeLadder;
}

std::string OfferAddressable::KeyOf(OfferPicture picture) const {
  if (HasAtlas() && picture == OfferMenuIcon) return AddAddress("OfferMenuIcon");
  if (HasAtlas() && picture != OfferWarning)
    return fmt::format("{}[{}]", AddAddress("Common"), NameOf(picture));
  return fmt::format("{}/{}.png", Address(), NameOf(picture));
}

std::optional<OfferPicture> OfferAddressable::GetDiscountBadge(int bundle) const {
  constexpr OfferPicture badges[] = {DiscountBadgeTop, DiscountBadgeMiddle, DiscountBadgeBottom};
  if (type_ == OfferType::Single) return DiscountBadge;
  return bundle >= 0 && bundle < std::ssize(badges) ? std::optional(badges[bundle]) : std::nullopt;
}

std::string OfferAddressable::OfferCustomSkinCompositionTemplateAddress() const {
  return Address() + "/OfferCustomSkinComposition.json";
}

std::vector<std::string> OfferAddressable::MandatoryAddresses() const {
  std::vector<std::string> keys{KeyOf(OfferMenuIcon)};
  for (const OfferPicture picture : KindOf(type_).Mandatory) keys.push_back(KeyOf(picture));
  return keys;
}

std::vector<std::string> OfferAddressable::OptionalAddresses() const {
  std::vector<std::string> keys{OfferCustomSkinCompositionTemplateAddress(), KeyOf(OfferWarning)};
  for (const OfferPicture picture : KindOf(type_).Optional) keys.push_back(KeyOf(picture));
  return keys;
}

std::vector<std::string> OfferAddressable::AssetAddresses() const {
  std::vector<std::string> keys = MandatoryAddresses();
  std::ranges::move(OptionalAddresses(), std::back_inserter(keys));
  return keys;
}

std::vector<std::string> OfferAddressable::AdditionalAddresses() const {
  if (!HasAtlas()) return {};
  return {AddAddress("OfferMenuIcon"), AddAddress("Font"), AddAddress("Common")};
}

void OfferAddressable::ReleasePopupAssets(AddressableManager& manager) const {
  manager.ReleaseAssets({OfferCustomSkinCompositionTemplateAddress(), KeyOf(OfferWarning)});
  if (HasAtlas()) manager.ReleaseAtlasAssets({AddAddress("Common")});
}

// --- showing them

bool OfferAddressable::Has(OfferPicture picture) const {
  const std::string key = KeyOf(picture);
  return Lookups::Assets().HasKey(key) || Lookups::Assets().HasAtlasLabelForKey(key);
}

void OfferAddressable::LoadOnImage(OfferPicture picture, const Handle<UiImage>& image,
                                   const PopupBase& popup) const {
  image->SetSprite(nullptr);
  image->SetEnabled(false);
  if (!Has(picture)) return;
  const auto isWanted = [self = Handle<const PopupBase>(popup), show = popup.ShowNumber()](const std::string&,
                                                                                           const SpriteRef&) {
    return self && self->ShowNumber() == show;
  };
  Lookups::Assets().LoadOnImage(KeyOf(picture), image, isWanted);
}

void OfferAddressable::LoadAhead(std::initializer_list<OfferPicture> pictures,
                                 std::function<void()> onEnd) const {
  std::vector<std::string> keys;
  for (const OfferPicture picture : pictures) {
    if (Has(picture)) keys.push_back(KeyOf(picture));
  }
  Lookups::Assets().PreWarmAssets<SpriteRef>(keys, [onEnd = std::move(onEnd)](bool) { onEnd(); });
}

void OfferAddressable::Replace(OfferPicture picture, const Handle<UiImage>& image) const {
  if (!Has(picture)) return;
  Lookups::Assets().LoadOnImage(KeyOf(picture), image, [image](const SpriteRef&) { image->SetTint({}); });
}

void OfferAddressable::LoadFont(OfferFont font, Handle<Label> text) const {
  using Texture = SolitaireAddressableManager::FontTexture;
  const auto key = [&](std::string_view part) {
    return fmt::format("{}/Font{}{}.png", AddAddress("Font"), part, NameOf(font));
  };
  text->SetStyle(text->StyleName());  // of an earlier skin nothing stays
  const TextShadow shadow = text->Style().Shadow;
  if (Lookups::Assets().HasKey(key("Face")))
    Lookups::Assets().LoadFontTexture(Texture::Face, key("Face"), text);
  if (Lookups::Assets().HasKey(key("Outline")))
    Lookups::Assets().LoadFontTexture(Texture::Outline, key("Outline"), text, OutlineOf(font));
  if (font != OfferFont::Header && font != OfferFont::SubHeadline) return;
  TextStyle style = text->Style();  // headlines keep their shadow
  style.Shadow = shadow;
  text->SetOwnStyle(std::move(style));
}

}  // namespace Quorvel
