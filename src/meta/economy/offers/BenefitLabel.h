#pragma once

#include "meta/economy/offers/QuorvelOffer.h"

namespace Quorvel {

// What an offer says it saves: "+150%", "3x", or the old price, to be struck out. None below a tenth, and
// where its price can't be compared with what it holds.
struct BenefitLabel {
  std::string Text;
  bool IsOldPrice = false;
};
std::optional<BenefitLabel> GetBenefitLabel(const Bundle& bundle, double goldFactor, BenefitLabelType type);

}  // namespace Quorvel
