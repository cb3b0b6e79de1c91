#pragma once

#include "tutorial/GameFTUEBehaviour.h"

namespace Quorvel {

// Seeds and the vase for their flowers, in two steps: a card that covers a seed is played, and later one of
// the flowers.
class VaseFTUE : public GameFTUEBehaviour {
  COMPONENT_BODY(VaseFTUE)
 public:
  CardFeatures CardFeature() const override { return feature_; }
  std::optional<int> PlannedLevelNumber() const override { return plannedLevel_; }
  bool CanStartWithDefinition(const GameDefinition& definition) const override;
  Routine Run() override;

 protected:
  VaseFTUE(CardFeatures feature, int plannedLevel, bool showsAllSeeds)
      : feature_(feature), plannedLevel_(plannedLevel), showsAllSeeds_(showsAllSeeds) {}

 private:
  struct Covered {
    Highlightables Seeds, Covers;  // one lies alone on each seed, and is open
    InterceptionTargets Targets;   // those of them that go onto the waste now
  };
  Covered FindCoveredSeeds() const;
  const Card* FindFlower() const;  // that goes onto the waste now
  Highlightables VaseFor(const Card& flower) const;

  const CardFeatures feature_;
  const int plannedLevel_;
  const bool showsAllSeeds_;
  Tutorial::PopupData first_, second_;
};

class FTUE_FeatureVaseCard : public VaseFTUE {
  COMPONENT_BODY(FTUE_FeatureVaseCard)
 public:
  FTUE_FeatureVaseCard() : VaseFTUE(CardFeatures::Seed, 1050, false) {}
};

// With flowers and vases of several colours.
class FTUE_FeatureMultiColorVaseCard : public VaseFTUE {
  COMPONENT_BODY(FTUE_FeatureMultiColorVaseCard)
 public:
  FTUE_FeatureMultiColorVaseCard() : VaseFTUE(CardFeatures::SeedMultiColor, 1500, true) {}
};

}  // namespace Quorvel
