#pragma once

#include "meta/offers/QuorvelOffer.h"

namespace Quorvel {

// What an offer says it saves: "+150%", "3x", or the old price, to be struck out.
struct BenefitLabel {
  std::string Text;
  BenefitLabelType Type = BenefitLabelType::None;
  int PercentageBonus = 0;
};
// None below a tenth, and where its price can't be compared with what it holds.
std::optional<BenefitLabel> GetBenefitLabel(const Bundle& bundle, double goldFactor, BenefitLabelType type);
BenefitLabelType LabelTypeOf(const QuorvelOffer& offer, int bundle);
// Whether it saves more than a tenth and says so in a badge; also what costs nothing does.
bool HasActiveBonus(const Bundle& bundle, double goldFactor, BenefitLabelType type);

}  // namespace Quorvel
