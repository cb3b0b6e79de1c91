#pragma once

#include "core/types/Bundle.h"
#include "core/types/OfferType.h"
#include "meta/triggers/TriggerConfigurable.h"
#include "player/SegmentationSetting.h"

namespace Quorvel {

// Frames of a ladder's tiers; a few have names of their own.
enum class OfferFrameType {
  Type1,
  Type2,
  Type3,
  Type4,
  Type5,
  Type6,
  Type7,
  Type8,
  Type9,
  Type10,
  Type11,
  Type12,
  Type13,
  Type14,
  Type15,
  None = 0,
  Bronze,
  Silver,
  Gold
};
// How an offer says what it saves. Several words mean the same.
enum class BenefitLabelType {
  None,
  CrossedOut,
  BonusPercentage,
  BonusValue,
  BonusPercent = 2,
  PercentOff = 2,
  SavePercent = 2,
  FocusBonus = 2,
  FocusPrice = 1
};

struct OfferAppearance {
  std::vector<std::string> skins;  // the first one is worn
  std::string benefitLabel;
  std::vector<std::string> benefitLabels;  // for single bundles, by their place

  std::string Skin() const { return skins.empty() ? "" : skins.front(); }
  BenefitLabelType ParsedBenefitLabel(int bundle) const;
};

struct BundleConfiguration {  // of a ladder's tier
  bool isCovered = false;     // hidden until the one before is sold
  int locks = 0;              // how often it has to be bought
  OfferFrameType frame{};
};
struct OfferedProduct {
  int tierOffset = 0;      // steps on the ladder of prices
  int count = 0;           // how many of it there are
  int tierMultiplier = 0;  // percents on the player's own tier
};
struct SpecialOffer {
  bool priceOnTop = false, noThanks = false, showTimer = false;
  std::string titleText, subHeadline1, subHeadline2;  // terms begin with "loc_"
  std::vector<std::string> discountBadges;
  std::string stockLine;
  SpecialOfferType type = SpecialOfferType::None;
};

// Texts of the configuration: terms begin with "loc_", anything else is shown as it is.
std::string OfferText(const std::string& text);

// One bundle of an offer as a player gets it.
struct StockedBundle {
  std::shared_ptr<Bundle> bundle;
  int stock = 0, tierOffset = 0;
  bool isCovered = false;
  OfferFrameType frame{};
};

// A sale for a time: bundles that cost money, gold, diamonds or nothing.
class QuorvelOffer : public TriggerConfigurable {
 public:
  std::optional<OfferType> type;
  TierType tierType{};  // which of the player's tiers chooses among the bundles
  std::vector<OfferedProduct> offeredProducts;
  std::optional<std::vector<std::string>> bundleIds;
  std::vector<BundleConfiguration> bundleConfigs;  // of ladders, one for each bundle
  std::vector<std::string> offerGroups;            // for reports
  bool keepWhenBought = false;                     // sold out it stays until its time is over
  bool notShowWithAnyOther = false;
  std::optional<OfferAppearance> appearance;
  std::string completionBundleId;  // for whoever has bought a whole ladder
  std::optional<SpecialOffer> specialOffer;
  bool oneTimeOffer = false;  // ends with its first purchase, or when it is closed without one
  std::optional<std::int64_t> scrollReminderCooldown;  // ms
  bool useWideActiveButton = false;

  OfferType Type() const { return type.value_or(OfferType::Standard); }
  bool IsLadder() const { return type == OfferType::Ladder || type == OfferType::NewLadder; }
  bool IsStairs() const { return IsLadder() || type == OfferType::SnakeLadder; }
  bool IsTiered() const { return type == OfferType::Standard || type == OfferType::Single; }
  bool IsValid() const override;
  bool HasValidBundles(double goldFactor) const override;

  double ShareOfPacksForGold() const;  // of its bundles, those that take gold for sticker packs

  // What the current player gets, in the order in which it is shown.
  std::vector<StockedBundle> GetUserStockedBundles() const;

 private:
  std::vector<StockedBundle> ChooseByTier() const;
};

}  // namespace Quorvel
