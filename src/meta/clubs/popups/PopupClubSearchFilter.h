#pragma once

#include "backend/records/BasicClubRecords.h"
#include "engine/text/Label.h"
#include "presentation/popups/PopupOf.h"
#include "ui/widgets/Button.h"
#include "ui/widgets/RowList.h"

namespace Quorvel {

class UiInputField;

struct ClubSearchFilterPopupData : PopupBaseData {
  std::function<void(const SearchFilter&)> searchButtonClicked;
};

// What kind of club the player looks for.
class PopupClubSearchFilter : public PopupOf<ClubSearchFilterPopupData> {
  COMPONENT_BODY(PopupClubSearchFilter)
 public:
  static constexpr std::size_t MinimumSearchLength = 3;
  static constexpr const char* AllCountriesCode = "ALL";

  void SelectCountry(const std::string& countryCode);
  void OnSelectCountryButtonClicked();
  void OnSearchButtonClicked();

 protected:
  void OnWake() override;
  void Fill(const ClubSearchFilterPopupData& data) override;

 private:
  Handle<UiInputField> clubNameInputField_, requiredLevelInputField_;
  Handle<Label> selectedCountryText_;
  Handle<UiToggle> showFullClubsToggle_;
  Handle<UiButton> searchButton_;
  std::string selectedCountryCode_ = AllCountriesCode;
};

struct CountrySelectionData : PopupBaseData {
  std::function<void(const std::string& countryCode)> countrySelected;
};

// Everywhere, the player's own country, then all others by their names.
class PopupCountrySelection : public PopupOf<CountrySelectionData> {
  COMPONENT_BODY(PopupCountrySelection)
 public:
  struct Country {
    std::string Code, Name;
  };
  static std::vector<Country> GetCountries();

 protected:
  void OnWake() override;
  void Fill(const CountrySelectionData& data) override;

 private:
  void SelectCountry(std::size_t row);

  Handle<RowList> list_;
  std::vector<Country> countries_;
};

std::string NameOfCountry(const std::string& code);  // also of "ALL"

class CountrySelectionItem : public Component {
  COMPONENT_BODY(CountrySelectionItem)
 public:
  void SetName(std::string name) { countryName_->SetText(std::move(name)); }
  void OnSelectButtonClicked();

 private:
  Handle<Label> countryName_;
};

}  // namespace Quorvel
