#pragma once

#include "engine/template/Template.h"
#include "presentation/popups/PopupBase.h"

namespace Quorvel {

class LocalizationManager;

// Lists the languages, each in its own words. A choice counts from the next start of the game; the notice
// about that is in the new language already.
class PopupLanguages : public PopupBase {
  COMPONENT_BODY(PopupLanguages)
 public:
  static constexpr std::string_view NoticeHeaderLocTag = "pu_languages_notice_header",
                                    MessageLocTag = "pu_languages_change_message",
                                    LocaPrefix = "pu_languages_";
  // The font in which a language's own name is drawn, by its name in assets/styles/fonts.json.
  struct LanguageAndFont {
    std::string language, fontName;
  };

  void SetData(const PopupData& popupData) override;
  void RebuildList();
  void OnLanguageSelected(const std::string& language);

 protected:
  void OnWake() override;

 private:
  void ClearItems();
  void CreateItems();
  std::string NameToShow(const std::string& language) const;
  LocalizationManager& Texts() const;

  Handle<SceneObject> languageItemAnchor_;
  TemplateRef languageItem_;
  std::vector<LanguageAndFont> fonts_;
  std::vector<Handle<SceneObject>> languageItems_;
};

}  // namespace Quorvel
