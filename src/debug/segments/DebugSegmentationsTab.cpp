#include "debug/segments/DebugSegmentationsTab.h"

#include <cmath>
#include <numeric>

#include "core/extension/DateTimeExtension.h"
#include "debug/segments/LevelsWonDays.h"
#include "framework/config/GameConfiguration.h"
#include "player/Lookups.h"
#include "player/UserSettings.h"

namespace Quorvel {

COMPONENT(DebugSegmentationsTab, DebugMenuTab, FIELDS(single_, list_, dictionary_, segmentationInfoParent_),
          METHODS(Refresh, Reset))

namespace {

SegmentationSetting& Mine() { return Lookups::Settings().Segmentation; }
int& DynamicTier() { return Lookups::Configuration()->userInterface.shop.tier; }

std::string Text(int number) { return fmt::format("{}", number); }
std::string Text(double number) { return fmt::format("{:.6g}", number); }

// What is no number changes nothing.
template <class F>
auto WithNumber(F set) {
  return [set](const std::string& text) {
    if (const auto number = ToNumber<int>(text)) set(*number);
  };
}
template <class F>
auto WithDaysAgo(F set) {
  return [set](const std::string& text) {
    constexpr double dayInMs = 86'400'000, most = 700'000;
    const auto days = ToNumber<double>(text);
    if (days && std::abs(*days) < most)
      set(Extension::ToUnixMS(UtcNow()) - static_cast<std::int64_t>(*days * dayInMs));
  };
}

// Newest first: where each stands in the saved list.
std::vector<int> ShownTiers(const std::vector<TierInfo>& tiers) {
  std::vector<int> places(tiers.size());
  std::iota(places.begin(), places.end(), 0);
  std::ranges::stable_sort(places, std::ranges::greater(), [&](int place) { return tiers[place].timestamp; });
  return places;
}

template <class T>
void RemoveAt(JsonSetting<std::vector<T>>& list, int position) {
  std::vector<T> values = list.ParsedValue();
  if (position < 0 || position >= std::ssize(values)) return;
  values.erase(values.begin() + position);
  list.SetParsedValue(std::move(values));
}
template <class T>
void Append(JsonSetting<std::vector<T>>& list, T value) {
  std::vector<T> values = list.ParsedValue();
  values.push_back(std::move(value));
  list.SetParsedValue(std::move(values));
}

}  // namespace

void DebugSegmentationsTab::Init(DebugMenu& debugMenu) {
  DebugMenuTab::Init(debugMenu);
  AddNumber("TotalTier", &Segments::TotalTier);
  AddNumber("MaxTier", &Segments::MaxTier);
  AddNumber("LastTier", &Segments::LastTier);
  Add("DynamicTier", "int",
      {.Refresh = [] { return Text(DynamicTier()); },
       .Set = WithNumber([](int tier) { DynamicTier() = tier; }),
       .Reset = [] { DynamicTier() = 0; }});
  AddDays();
  AddNumber("TotalPaymentCount", &Segments::TotalPaymentCount);
  AddText("LastBoughtBundleId", &Segments::LastBoughtBundleId);
  AddTexts("BoughtBundleId", &Segments::BoughtBundleId);
  AddTexts("BoughtOfferId", &Segments::BoughtOfferId);
  AddTexts("SeenOfferId", &Segments::SeenOfferId);
  AddText("LastBoughtPiggyId", &Segments::LastBoughtPiggyId);
  AddText("LastBoughtPiggyBundleId", &Segments::LastBoughtPiggyBundleId);
  AddNumber("FillsSinceLastPurchasePiggy", &Segments::FillsSinceLastPurchasePiggy);
  AddTexts("BoughtPiggyBundleId", &Segments::BoughtPiggyBundleId);
  AddLevelsWon();
  AddTiers();
}

void DebugSegmentationsTab::Refresh() {
  for (auto* row : generatedStringInfo_) row->Refresh();
  for (auto* row : generatedListsInfo_) row->Refresh();
  for (auto* row : generatedDictsInfo_) row->Refresh();
}

void DebugSegmentationsTab::Reset() {
  for (auto* row : generatedStringInfo_) row->Reset();
  for (auto* row : generatedListsInfo_) row->Reset();
  for (auto* row : generatedDictsInfo_) row->Reset();
}

DebugSegmentationsTab::Row& DebugSegmentationsTab::Add(const char* name, const char* type, Actions actions) {
  Row& row = *single_->Instantiate(segmentationInfoParent_.Get()).Get<Row>();
  row.SetData(type, name, std::move(actions));
  generatedStringInfo_.push_back(&row);
  return row;
}

void DebugSegmentationsTab::AddNumber(const char* name, Setting<int> Segments::* value) {
  Add(name, "int",
      {.Refresh = [value] { return Text((Mine().*value).Value()); },
       .Set = WithNumber([value](int number) { (Mine().*value).SetValue(number); }),
       .Reset = [value] { (Mine().*value).SetValue(0); }});
}

void DebugSegmentationsTab::AddText(const char* name, Setting<std::string> Segments::* value) {
  Add(name, "string",
      {.Refresh = [value] { return (Mine().*value).Value(); },
       .Set = [value](const std::string& text) { (Mine().*value).SetValue(text); },
       .Reset = [value] { (Mine().*value).Reset(); }});
}

void DebugSegmentationsTab::AddList(const char* name, const char* type,
                                    DebugListSegmentationInfo::Actions actions,
                                    DebugListSegmentationInfo::Remove remove) {
  auto& row = *list_->Instantiate(segmentationInfoParent_.Get()).Get<DebugListSegmentationInfo>();
  row.SetData(fmt::format("List<{}>", type), name, std::move(actions), std::move(remove));
  generatedListsInfo_.push_back(&row);
}

void DebugSegmentationsTab::AddTexts(const char* name, Segments::Texts Segments::* values) {
  AddList(name, "string",
          {.Refresh = [values] { return (Mine().*values).ParsedValue(); },
           .Set = [values](const std::string& text) { Append(Mine().*values, text); },
           .Reset = [values] { (Mine().*values).SetParsedValue({}); }},
          [values](int position) { RemoveAt(Mine().*values, position); });
}

void DebugSegmentationsTab::AddDays() {
  Add("DaysSinceAccountCreation", "double",
      {.Refresh = [] { return Text(Mine().DaysSinceAccountCreation()); },
       .Set = WithDaysAgo([](std::int64_t timestamp) { Mine().ForceSetAccountCreationTimestamp(timestamp); }),
       .Reset = [] { Mine().ForceSetAccountCreationTimestamp(Extension::ToUnixMS(UtcNow())); }});
  Row& goldFactor = Add("GoldFactor", "double",
                        {.Refresh = [] { return Text(Lookups::Settings().CalculateGoldFactor()); }});
  Add("DaysSinceLastPurchase", "double",
      {.Refresh =
           [&goldFactor] {
             goldFactor.Refresh();
             return Text(Mine().DaysSinceLastPurchase());
           },
       .Set = WithDaysAgo([](std::int64_t timestamp) { Mine().LastPurchaseTimestamp.SetValue(timestamp); }),
       .Reset = [] { Mine().LastPurchaseTimestamp.SetValue(Extension::ToUnixMS(UtcNow())); }});
}

void DebugSegmentationsTab::AddLevelsWon() {
  std::vector<Row*> sums;
  for (const int days : {1, 3, 7}) {
    sums.push_back(&Add(fmt::format("LevelsLast{}d", days).c_str(), "int",
                        {.Refresh = [days] { return Text(Mine().GetLevelsWonInLastDays(days)); }}));
  }
  auto& row = *dictionary_->Instantiate(segmentationInfoParent_.Get()).Get<DebugDictionarySegmentationInfo>();
  row.SetData("long", "int", "LevelsWonLastDays",
              {.Refresh =
                   [sums] {
                     for (Row* sum : sums) sum->Refresh();
                     return LevelsWonDays::Shown(Mine());
                   },
               .Reset = [] { Mine().LevelsWonLastDays.Reset(); }},
              {.Add = [](const std::string& key,
                         const std::string& value) { LevelsWonDays::Add(Mine(), key, value); },
               .Remove = [](const std::string& key) { LevelsWonDays::Remove(Mine(), key); },
               .Format = LevelsWonDays::NameOf});
  generatedDictsInfo_.push_back(&row);
}

void DebugSegmentationsTab::AddTiers() {
  std::vector<Row*> averages;
  for (const int count : {3, 5, 10}) {
    averages.push_back(&Add(fmt::format("AvgTier{}", count).c_str(), "double",
                            {.Refresh = [count] { return Text(Mine().GetAverageTier(count)); }}));
  }
  const auto show = [averages] {
    for (Row* average : averages) average->Refresh();
    const std::vector<TierInfo>& tiers = Mine().LastTiers.ParsedValue();
    std::vector<std::string> shown;
    for (const int place : ShownTiers(tiers)) shown.push_back(Text(tiers[place].tier));
    return shown;
  };
  // Each on the day before the last typed one, so that they are read in the order of typing.
  const auto add = WithNumber([](int tier) {
    const auto count = std::ssize(Mine().LastTiers.ParsedValue());
    const LocalDateTime midnight = Extension::FloorTo(LocalNow(), std::chrono::days(1));
    const DateTime day = ToUtc(midnight - std::chrono::days(count + 1));
    Append(Mine().LastTiers, {tier, Extension::ToUnixMS(day), "test", "test"});
  });
  AddList("LastTiers", "TierInfo",
          {.Refresh = show, .Set = add, .Reset = [] { Mine().LastTiers.SetParsedValue({}); }},
          [](int position) {
            const std::vector<int> places = ShownTiers(Mine().LastTiers.ParsedValue());
            if (position < std::ssize(places)) RemoveAt(Mine().LastTiers, places[position]);
          });
}

}  // namespace Quorvel
