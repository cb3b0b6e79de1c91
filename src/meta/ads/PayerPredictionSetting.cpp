/*
 * Turns a player's predicted percentile into stored ad chances for each placement and a game
 * difficulty. The getters first call InitPercentiles, which fills in the configured default if no
 * prediction has come. New predictions, won levels and level changes then run
 * RecalculateAllValues, until SetAsPayer fixes its own values and sets the flag that stops
 * recalculation. Apart from this, ResetAdDelay stamps moments in time, and the four delay and
 * cooldown checks compare them with the minutes configured for the player's segment.
 */
#include "meta/ads/PayerPredictionSetting.h"

#include "analytics/AnalyticsEvents.h"
#include "analytics/records/CommerceRecords.h"
#include "core/extension/EnumUtil.h"
#include "framework/config/ExperimentConfiguration.h"
#include "framework/config/GameConfiguration.h"
#include "framework/settings/SettingPart.h"
#include "player/Lookups.h"
#include "player/Player.h"
#include "player/UserProgress.h"

namespace Quorvel {

SETTING_PART(PayerPredictionSetting)

namespace {

using Config = PayerPredictionConfig;
using Change = AnalyticsPayerPredictionData::UpdateActionType;

const Config& CurrentConfig() {
  // Gives callers a valid reference when there is no configuration: it has no curves and no
  // cooldowns, so the defaults apply.
  static const Config none;
  const auto config = Lookups::Configuration();
  return config ? Config::Of(*config) : none;
}

int LevelNumber() { return Lookups::HasPlayer() ? Lookups::Progress().CurrentLevelNumber() : 1; }

const Config::Curves* CurvesOf(const Config::Ads& ads, InterstitialPlacement placement) {
  return ads.interstitialCurves.Find(placement);
}
const Config::Curves* CurvesOf(const Config::Ads& ads, RewardedPlacement placement) {
  return ads.rewardedCurves.Find(placement);
}

template <class Placement>
float CalculateProbability(Placement placement, double percentile) {
  const Config::Curves* curves = CurvesOf(CurrentConfig().ads, placement);
  // A placement that isn't configured gets the default chance of 0.
  if (!curves) return PayerPredictionSetting::DefaultAdProbability;
  return static_cast<float>(DoubleComparableConstrainedLogisticGrowthFunction::EvaluateMultiple(
      *curves, LevelNumber(), PayerPredictionSetting::DefaultAdProbability, percentile));
}

// Whether so many minutes have passed; without a number, at once. A moment that is still to come was written
// before somebody set the clock back, and holds nobody up.
bool IsOver(const Setting<std::int64_t>& since, std::optional<int> minutes) {
  constexpr double ticksPerMinute = 60.0 * TimeSpan::period::den;
  const double passed = static_cast<double>(ToTicks(UtcNow())) - static_cast<double>(since.Value());
  // The comparison is strict: with 10 minutes, a stamp exactly 10 minutes old still holds the ad
  // back. A stamp 5 minutes ahead gives -5, which is below -1, and ends the wait; one up to a
  // minute ahead doesn't. A missing number becomes -1, so a fresh stamp with 0 minutes passed is
  // already over.
  return passed < -ticksPerMinute || passed / ticksPerMinute > minutes.value_or(-1);
}

std::optional<int> MinutesOf(const Config::AdsCooldown* cooldown,
                             std::optional<Config::AdsCooldown::ConfigValues> Config::AdsCooldown::* kind,
                             int Config::AdsCooldown::ConfigValues::* minutes) {
  // Empty when no cooldown fits the player or it lacks this kind of ad; IsOver then doesn't make
  // him wait.
  return cooldown && cooldown->*kind ? std::optional((*(cooldown->*kind)).*minutes) : std::nullopt;
}

// Reads the percentiles and the payer state from the setting itself, so callers must store the new
// values before they fire.
void FireAnalyticsEvent(const PayerPredictionSetting& player, Change change) {
  if (!Lookups::HasPlayer()) return;
  const ExperimentConfiguration* experiments = Lookups::Player().Experiments();
  const bool hasAds = experiments && experiments->HasAdsByPayerPredictionExperiment();
  const bool hasDifficulty = experiments && experiments->HasGameDifficultyByPayerPredictionExperiment();
  const auto data = std::make_shared<AnalyticsPayerPredictionData>();
  data->SetUpdateAction(change);
  data->SetIsExperimentUser(hasAds || hasDifficulty);
  data->SetIsAdsExperimentUser(hasAds);
  data->SetIsGameDifficultyExperimentUser(hasDifficulty);
  data->SetPayerState(player.IsPayer());
  data->SetClientPercentile(player.ClientPercentile());
  data->SetFirebasePercentile(player.FirebasePercentile());
  Lookups::Analytics().FirePayerPredictionChanged(data);
}

template <class Placement>
std::string KeyOf(Placement placement) {
  // The type name keeps equally named placements of the two kinds apart, as both share adChances_.
  // Chances are saved under these keys, so a renamed enum or value no longer finds its old one.
  return fmt::format("{}{}", Types::FindEnum(typeid(Placement))->Name, NameOf(placement));
}

template <class F>
void ForEachPlacement(F visit) {
  for (const auto placement : Extension::GetValues<InterstitialPlacement>()) visit(placement);
  for (const auto placement : Extension::GetValues<RewardedPlacement>()) visit(placement);
}

}  // namespace

std::string GetPlacementString(InterstitialPlacement placement) { return KeyOf(placement); }
std::string GetPlacementString(RewardedPlacement placement) { return KeyOf(placement); }

// --- when ads may come

void PayerPredictionSetting::ResetAdDelay() {
  constexpr std::int64_t ticksPerDay = std::int64_t{24} * 3600 * TimeSpan::period::den;
  const std::int64_t now = ToTicks(UtcNow());
  AdRewardedCooldown.SetValue(now);
  AdInterstitialCooldown.SetValue(now);
  for (Setting<std::int64_t>* delay : {&adInterstitialStartDelay_, &adRewardedStartDelay_}) {
    // The division gives whole days, so the start delay runs from the first call of a day: stamps
    // at day 5.4 and 5.9 both give 5 and the old one stays, while 6.0 replaces it. The cooldowns
    // above restart with each call.
    if (delay->Value() / ticksPerDay != now / ticksPerDay) delay->SetValue(now);
  }
}

const Config::AdsCooldown* PayerPredictionSetting::GetAdsCooldown() const {
  const Config::AdsCooldown* found = nullptr;
  for (const Config::AdsCooldown& cooldown : CurrentConfig().ads.adsCooldowns) {
    // Needs no null check: without a configuration the list of cooldowns is empty and the loop
    // body isn't reached.
    const GameConfigurationWrapper& configuration = *Lookups::Configuration();
    const SegmentationData* segment = configuration.GetSegmentationDataById(cooldown.segmentationId);
    // No break here, since a later match replaces an earlier one; special segments therefore
    // belong after general ones.
    if (segment && configuration.IsInRange(*segment)) found = &cooldown;
  }
  return found;
}

using Cooldown = Config::AdsCooldown;
using Minutes = Cooldown::ConfigValues;

bool PayerPredictionSetting::IsInterstialDelayOver() const {
  return IsOver(adInterstitialStartDelay_,
                MinutesOf(GetAdsCooldown(), &Cooldown::interstitial, &Minutes::startDelayMinutes));
}
bool PayerPredictionSetting::IsRewardedDelayOver() const {
  return IsOver(adRewardedStartDelay_,
                MinutesOf(GetAdsCooldown(), &Cooldown::rewarded, &Minutes::startDelayMinutes));
}
bool PayerPredictionSetting::IsInterstitialCooldownOver() const {
  return IsOver(AdInterstitialCooldown,
                MinutesOf(GetAdsCooldown(), &Cooldown::interstitial, &Minutes::cooldownMinutes));
}
bool PayerPredictionSetting::IsRewardedCooldownOver() const {
  return IsOver(AdRewardedCooldown,
                MinutesOf(GetAdsCooldown(), &Cooldown::rewarded, &Minutes::cooldownMinutes));
}

// --- how many, and how hard levels are

float PayerPredictionSetting::GetProbabilityByPayerPrediction(InterstitialPlacement placement) {
  // This may be the first question asked, and before InitPercentiles no chance has been
  // calculated. What is returned is the stored value, so a new level counts only after a
  // recalculation.
  InitPercentiles();
  return adChances_[GetPlacementString(placement)].Value();
}
float PayerPredictionSetting::GetProbabilityByPayerPrediction(RewardedPlacement placement) {
  InitPercentiles();
  return adChances_[GetPlacementString(placement)].Value();
}
double PayerPredictionSetting::GetDifficultyByPayerPrediction() {
  InitPercentiles();
  return gameDifficulty_.CurrentV();
}

void PayerPredictionSetting::InitPercentiles() {
  // The predicted percentile comes first because the client's is copied from it below.
  if (!firebasePercentile_.IsModified()) {
    firebasePercentile_.SetValue(CurrentConfig().defaultPrediction);
    usingDefaultPercentile_.SetValue(true);
  }
  // Once the client percentile is set, by this method or by a prediction, the values are left
  // alone, so the getters don't recalculate at each call.
  if (clientPercentile_.IsModified()) return;
  clientPercentile_.SetValue(firebasePercentile_.Value());
  FireAnalyticsEvent(*this, Change::InitializedWithDefaultValue);
  RecalculateAllValues();
}

// A payer's values stay as they were set when he paid.
void PayerPredictionSetting::RecalculateAllValues() {
  // Without this, the next level change would overwrite the reduced chances and the difficulty's
  // way back to the default.
  if (IsPayer()) return;
  ForEachPlacement([this](auto placement) {
    adChances_[GetPlacementString(placement)].SetValue(CalculateProbability(placement, ClientPercentile()));
  });
  gameDifficulty_.SetCurrentV(DoubleComparableConstrainedLogisticGrowthFunction::EvaluateMultiple(
      CurrentConfig().gameDifficulty.curves, LevelNumber(), DefaultGameDifficulty, ClientPercentile()));
}

// --- what changes it

void PayerPredictionSetting::UpdateFirebasePercentile(std::optional<double> percentile) {
  const bool wasDefault = usingDefaultPercentile_.Value();
  // A prediction that equals the default still goes on, because it has to clear the default flag.
  if (!percentile || (!wasDefault && *percentile == FirebasePercentile())) return;
  firebasePercentile_.SetValue(*percentile);
  usingDefaultPercentile_.SetValue(false);
  // A mere default gives way even to a lower prediction: 0.5 becomes 0.3. After that only higher
  // ones count at once: 0.6 lifts 0.3 to 0.6, while 0.2 leaves it and just lowers the floor for
  // DropClientPercentileDown.
  clientPercentile_.SetValue(wasDefault ? *percentile : std::max(ClientPercentile(), *percentile));
  FireAnalyticsEvent(*this, Change::FirebasePredictionChanged);
  RecalculateAllValues();
}

void PayerPredictionSetting::DropClientPercentileDown() {
  InitPercentiles();
  // The curve is read at 100 and starts at the percentile in hundredths. At percentile 1 both are
  // 100 and the drop is the curve's a: with a = 2 the percentile falls to 0.98, or to 0.99 if that
  // is the predicted one. With a positive s * k, lower percentiles get a drop nearer to s.
  const double drop = CurrentConfig().dropdownCurve.Evaluate(100, 100 * ClientPercentile());
  // A curve that yields NaN or infinity leaves the percentile as it is, so it can't spoil the
  // saved value.
  const double dropped = std::isfinite(drop) ? std::max(ClientPercentile() - drop / 100, FirebasePercentile())
                                             : ClientPercentile();
  if (dropped != ClientPercentile()) {
    clientPercentile_.SetValue(dropped);
    FireAnalyticsEvent(*this, Change::Dropdown);
  }
  // Runs even without a drop, since chances and difficulty also depend on the level number.
  RecalculateAllValues();
}

void PayerPredictionSetting::SetAsPayer() {
  // A second call would reduce the rewarded chances once more and restart the difficulty's change.
  if (IsPayer()) return;
  const Config& config = CurrentConfig();
  for (const auto placement : Extension::GetValues<InterstitialPlacement>()) {
    adChances_[GetPlacementString(placement)].SetValue(0);
  }
  for (const auto placement : Extension::GetValues<RewardedPlacement>()) {
    Setting<float>& chance = adChances_[GetPlacementString(placement)];
    // Takes the configured share off the chance as it stands: with a factor of 0.25, 0.8 becomes
    // 0.6.
    chance.SetValue(static_cast<float>(chance.Value() * (1 - config.ads.rewardedPayerReductionFactor)));
  }
  const int hours = config.gameDifficulty.fallbackDurationInHours;
  // With less than an hour the difficulty is 1 at once; with 48, StartLerp takes it there over 48
  // hours.
  if (hours < 1) {
    gameDifficulty_.SetCurrentV(DefaultGameDifficulty);
  } else {
    gameDifficulty_.StartLerp(DefaultGameDifficulty, std::chrono::hours(hours));
  }
  // Set before the event, which reports the payer state it finds here.
  isPayer_.SetValue(true);
  FireAnalyticsEvent(*this, Change::PayerStateChanged);
}

}  // namespace Quorvel
