#include "model/dealing/ArtSystem.h"

#include "base/Types.h"

namespace Quorvel {

ENUM(ArtForceType, None, Fall, Climb)
RECORD(DoubleTuple, value, t)
RECORD(ArtTuning, STOCK_MIN, STOCK_MAX, MAX_EXTRA_BOARD_CLEARANCE, FALL_TRESHHOLD, FALL_MIN_CHANCE,
       FALL_MIN_SPEND, FALL_MIDDLE_CHANCE, FALL_MIDDLE_SPEND, FALL_MAX_CHANCE, FALL_MAX_SPEND,
       CHANGE_FALL_TO_CLIMB_CHANCE, CLIMB_TRESHHOLD, CLIMB_MIN_CHANCE, CLIMB_MIN_SPEND, CLIMB_MIDDLE_CHANCE,
       CLIMB_MIDDLE_SPEND, CLIMB_MAX_CHANCE, CLIMB_MAX_SPEND)
RECORD(ArtSpecialTuning, MaxDrawCount, AllowChance, DrawChance)

double ArtTuning::GetFallChance(double scorePercentage) const {
  return Mathd::Lerp({FALL_MIN_CHANCE, FALL_MIN_SPEND}, {FALL_MIDDLE_CHANCE, FALL_MIDDLE_SPEND},
                     {FALL_MAX_CHANCE, FALL_MAX_SPEND}, scorePercentage);
}

double ArtTuning::GetClimbChance(double scorePercentage) const {
  return Mathd::Lerp({CLIMB_MIN_CHANCE, CLIMB_MIN_SPEND}, {CLIMB_MIDDLE_CHANCE, CLIMB_MIDDLE_SPEND},
                     {CLIMB_MAX_CHANCE, CLIMB_MAX_SPEND}, scorePercentage);
}

ArtSystem::ArtSystem(const ArtParameter& parameter)
    : GetCurrentXDelegate(parameter.GetCurrentXDelegate),
      GetMaximumXDelegate(parameter.GetMaximumXDelegate),
      GetCurrentScoreDelegate(parameter.GetCurrentScoreDelegate),
      GetCurrentValueDelegate(parameter.GetCurrentValueDelegate),
      TargetScore(parameter.TargetScore),
      TargetValue(parameter.TargetValue),
      IsLowerBoundActive(parameter.IsLowerBoundActive),
      LowerBoundDeactivationScore(parameter.LowerBoundDeactivationScore),
      IsUpperBoundActive(parameter.IsUpperBoundActive),
      UpperBoundDeactivationScore(parameter.UpperBoundDeactivationScore),
      ArtTuning(parameter.ArtTuning.value_or(::Quorvel::ArtTuning())),
      ArtSpecialTuning(parameter.ArtSpecialTuning.value_or(::Quorvel::ArtSpecialTuning())),
      artSystemRandom_(Random::Shared()()) {
  if (parameter.ArtIndicator) parameter.ArtIndicator->SetArtSystem(this);
  UpdateValues();
  CheckUserAllowanceToDrawSpecialCard();
}

void ArtSystem::CheckBoundDeactivations() {
  CheckLowerBoundDeactivation();
  CheckUpperBoundDeactivation();
}

void ArtSystem::CheckLowerBoundDeactivation() {
  if (IsLowerBoundActive && LowerBoundDeactivationScore &&
      GetCurrentScoreDelegate() >= *LowerBoundDeactivationScore)
    IsLowerBoundActive = false;
}

void ArtSystem::CheckUpperBoundDeactivation() {
  if (IsUpperBoundActive && UpperBoundDeactivationScore &&
      GetCurrentScoreDelegate() >= *UpperBoundDeactivationScore)
    IsUpperBoundActive = false;
}

void ArtSystem::UpdateValues() {
  CheckBoundDeactivations();
  // While the level is being laid out both can be 0. The result is then no number, which compares as false
  // everywhere below, so that nothing is forced yet.
  const double x = Float64Extension::Clamp01(GetCurrentXDelegate() / GetMaximumXDelegate());
  const double rest = 1 - x;
  CurrentInputValue = GetCurrentValueDelegate();
  CurrentOutputValue = x * TargetValue;
  CurrentLowerBoundValue = IsLowerBoundActive ? std::optional(x * x * x * TargetValue) : std::nullopt;
  CurrentUpperBoundValue =
      IsUpperBoundActive ? std::optional((1 - rest * rest * rest) * TargetValue) : std::nullopt;
}

ArtForceType ArtSystem::GetForceType() {
  UpdateValues();
  const double input = CurrentInputValue, output = CurrentOutputValue;
  if (CurrentForceType == ArtForceType::Fall && CurrentUpperBoundValue &&
      input > output + (*CurrentUpperBoundValue - output) * ArtTuning.FALL_TRESHHOLD)
    return artSystemRandom_.NextDouble() <= ArtTuning.GetFallChance(SpendShare()) ? ArtForceType::Fall
                                                                                  : ArtForceType::None;
  if (CurrentForceType == ArtForceType::Climb && CurrentLowerBoundValue &&
      input < output - (output - *CurrentLowerBoundValue) * ArtTuning.CLIMB_TRESHHOLD)
    return artSystemRandom_.NextDouble() <= ArtTuning.GetClimbChance(SpendShare()) ? ArtForceType::Climb
                                                                                   : ArtForceType::None;
  if (CurrentUpperBoundValue && input > *CurrentUpperBoundValue)
    CurrentForceType = ArtForceType::Fall;
  else if (CurrentLowerBoundValue && input < *CurrentLowerBoundValue)
    CurrentForceType = ArtForceType::Climb;
  else
    CurrentForceType = ArtForceType::None;
  return CurrentForceType;
}

void ArtSystem::RecalculateTargetValue() {
  if (SpendShare() >= 1)
    TargetValue = 1;
  else
    TargetValue +=
        (1 - GetCurrentValueDelegate()) * ArtTuning.MAX_EXTRA_BOARD_CLEARANCE * artSystemRandom_.NextDouble();
  UpdateValues();
}

void ArtSystem::CheckUserAllowanceToDrawSpecialCard() {
  const double r = artSystemRandom_.NextDouble();
  allowSpecialCardDraw_ = r < Mathd::InBetween(ArtSpecialTuning.AllowChance, SpendShare());
}

bool ArtSystem::ShouldDrawSpecialCard() {
  if (!allowSpecialCardDraw_ || specialCardDrawCount_ >= ArtSpecialTuning.MaxDrawCount) return false;
  if (!(CurrentInputValue > 0)) return false;
  const double r = artSystemRandom_.NextDouble();
  if (CurrentLowerBoundValue && CurrentInputValue < *CurrentLowerBoundValue) {
    const double lag = 1 - CurrentInputValue / *CurrentLowerBoundValue;
    if (!(lag > 0) || !(r < Mathd::InBetween(ArtSpecialTuning.DrawChance, lag))) return false;
  } else if (!(r < 0.01)) {
    return false;
  }
  ++specialCardDrawCount_;
  return true;
}

ArtParameter ArtParameter::ForLevel(DoubleDelegate spend, double targetSpend, double targetValue) {
  ArtParameter luck;
  luck.GetCurrentScoreDelegate = std::move(spend);
  luck.TargetScore = targetSpend;
  luck.TargetValue = targetValue;
  luck.IsLowerBoundActive = luck.IsUpperBoundActive = true;
  luck.UpperBoundDeactivationScore = targetSpend;
  return luck;
}

double ArtSystem::GetTargetValue(double scorePercentage, double maxPossibleTargetValue) {
  if (scorePercentage >= 1) return 1;
  constexpr double lowest = 0.35, usualHighest = 0.85;
  const double highest = Float64Extension::Clamp(maxPossibleTargetValue, lowest, 1);
  Random& random = Random::Shared();  // one for each thread, so that draws of several levels never interleave
  if (random.NextDouble() <= 0.25) return highest;
  return lowest + random.NextDouble() * (std::min(highest, usualHighest) - lowest);
}

std::optional<std::vector<std::pair<double, double>>> ArtSystem::ConvertDoubles(
    const std::optional<std::vector<DoubleTuple>>& doubles) {
  if (!doubles) return std::nullopt;
  return std::vector<std::pair<double, double>>(doubles->begin(), doubles->end());
}

}  // namespace Quorvel
