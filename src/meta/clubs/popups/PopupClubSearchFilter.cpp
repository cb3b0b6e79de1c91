#include "meta/clubs/popups/PopupClubSearchFilter.h"

#include "base/Utf8.h"
#include "core/services/Localization.h"
#include "engine/Engine.h"
#include "engine/ui/UiInputField.h"
#include "framework/config/GameConfiguration.h"
#include "meta/clubs/ClubFields.h"
#include "player/Lookups.h"
#include "presentation/popups/PopupManager.h"
#include "presentation/texts/LocalizationManager.h"

namespace Quorvel {

COMPONENT(PopupClubSearchFilter, PopupBase,
          FIELDS(clubNameInputField_, requiredLevelInputField_, selectedCountryText_, showFullClubsToggle_,
                 searchButton_),
          METHODS(OnSelectCountryButtonClicked, OnSearchButtonClicked))
COMPONENT(PopupCountrySelection, PopupBase, FIELDS(list_))
COMPONENT(CountrySelectionItem, Component, FIELDS(countryName_), METHODS(OnSelectButtonClicked))

namespace {

constexpr std::string_view category = "Countries/";

// A name as it is looked up in a list: "Ägypten" stands among the A's.
std::string WithoutAccents(std::string_view name) {
  constexpr char32_t first = 0xC0;  // À
  constexpr std::string_view plain = "AAAAAAACEEEEIIIIDNOOOOO*OUUUUYTsaaaaaaaceeeeiiiidnooooo*ouuuuyty";
  std::string result;
  for (std::size_t at = 0; at < name.size();) {
    const char32_t letter = Utf8::Next(name, at);
    const bool isAccented = letter >= first && letter - first < plain.size();
    Utf8::Append(result, isAccented ? static_cast<char32_t>(plain[letter - first]) : letter);
  }
  return result;
}

}  // namespace

std::string NameOfCountry(const std::string& code) {
  return Translate(code == PopupClubSearchFilter::AllCountriesCode ? code : std::string(category) + code);
}

void PopupClubSearchFilter::OnWake() {
  ClubFields::Clean(*clubNameInputField_, ClubFields::OneLine);
  ClubFields::LimitToLevelNumber(*requiredLevelInputField_);
  clubNameInputField_->TextChanged.SubscribeForever([this](const std::string&) {
    const std::size_t length = Utf8::Length(clubNameInputField_->Text());
    searchButton_->SetInteractable(length == 0 || length >= MinimumSearchLength);
  });
}

void PopupClubSearchFilter::Fill(const ClubSearchFilterPopupData&) {
  clubNameInputField_->SetText("");
  requiredLevelInputField_->SetText("");
  showFullClubsToggle_->SetOnQuietly(true);
  SelectCountry(AllCountriesCode);
}

void PopupClubSearchFilter::SelectCountry(const std::string& countryCode) {
  selectedCountryCode_ = countryCode;
  selectedCountryText_->SetText(NameOfCountry(countryCode));
}

void PopupClubSearchFilter::OnSelectCountryButtonClicked() {
  auto data = std::make_shared<CountrySelectionData>();
  data->countrySelected = [self = Handle<PopupClubSearchFilter>(this)](const std::string& code) {
    if (self) self->SelectCountry(code);
  };
  Manager()->ShowPopup<PopupCountrySelection>(data);
}

void PopupClubSearchFilter::OnSearchButtonClicked() {
  const auto* data = DataAs<ClubSearchFilterPopupData>();
  const auto search = data ? data->searchButtonClicked : nullptr;
  if (!MayClose()) return;
  const SearchFilter filter{
      .clubName = ClubFields::OneLine(clubNameInputField_->Text()),
      .showFullClubs = showFullClubsToggle_->IsOn(),
      .levelRequired = ClubFields::LevelNumberIn(*requiredLevelInputField_),
      .countryCode = selectedCountryCode_ == AllCountriesCode ? std::string() : selectedCountryCode_};
  OnCloseButtonClicked();
  if (search) search(filter);
}

// --- countries

std::vector<PopupCountrySelection::Country> PopupCountrySelection::GetCountries() {
  std::vector<Country> countries;
  const std::string& own = Lookups::Configuration()->country;
  for (const std::string& term : Engine::Current().System<LocalizationManager>().Terms()) {
    if (term.starts_with(category)) countries.push_back({term.substr(category.size()), Translate(term)});
  }
  std::ranges::sort(countries, {}, [&](const Country& country) {
    return std::pair(country.Code != own, WithoutAccents(country.Name));
  });
  const std::string all = PopupClubSearchFilter::AllCountriesCode;
  countries.insert(countries.begin(), {all, Translate(all)});
  return countries;
}

void PopupCountrySelection::OnWake() {
  list_->Chosen.SubscribeForever([this](std::size_t row) { SelectCountry(row); });
}

void PopupCountrySelection::Fill(const CountrySelectionData&) {
  countries_ = GetCountries();
  list_->Show(countries_, [](const Country& country, SceneObject& row) {
    row.Get<CountrySelectionItem>()->SetName(country.Name);
  });
}

void PopupCountrySelection::SelectCountry(std::size_t row) {
  if (!MayClose()) return;
  if (const auto* data = DataAs<CountrySelectionData>(); data && data->countrySelected)
    data->countrySelected(countries_.at(row).Code);
  OnCloseButtonClicked();
}

void CountrySelectionItem::OnSelectButtonClicked() {
  if (auto* list = Object().GetAbove<RowList>()) list->Choose(Object());
}

}  // namespace Quorvel
