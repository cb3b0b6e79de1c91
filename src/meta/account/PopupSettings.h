#pragma once

#include "engine/template/Template.h"
#include "engine/text/Label.h"
#include "engine/ui/ScrollArea.h"
#include "presentation/popups/PopupBase.h"
#include "ui/widgets/SettingsItem.h"
#include "ui/widgets/TermText.h"

namespace Quorvel {

// The player's choices as a list of buttons that say how things stand. It follows every change, also one that
// is made elsewhere.
class PopupSettings : public PopupBase {
  COMPONENT_BODY(PopupSettings)
 public:
  enum class SettingIndex {  // in the order of the list
    CCPA,
    SignInWithApple,
    SignInWithGoogle,
    SignInWithFacebook,
    Languages,
    Music,
    Sound,
    Chat,
    Notification,
    Privacy,
    Tos,
    Support
  };
  void SetData(const PopupData& popupData) override;
  void OnSettingPressed(SettingIndex index);
  void OnCopyButtonPressed();  // what the support asks for
  void HandleDeleteAccount();
  void HandleGDPR();  // the page where players ask for their data

 private:
  bool IsOffered(SettingIndex index) const;
  std::string LabelOf(SettingIndex index) const;
  std::optional<bool> StateOf(SettingIndex index) const;  // of those that are switched on and off
  SettingsRow& MakeRow(std::function<void()> action);
  void CreateItems();
  void ConfirmSignIn(SettingIndex index);
  void ChangeSignIn(SettingIndex index);

  Handle<SceneObject> settingsItemAnchor_;
  TemplateRef settingsItemTemplate_;
  Handle<Label> idText_, versionText_;
  Handle<TermText> copyText_;  // says when it is done
  Handle<ScrollArea> scrollRect_;
  Handle<SettingsRow> privacySetting_;  // where the law wants consent
  std::map<SettingIndex, Handle<SettingsRow>> settingsItems_;
  std::vector<Subscription> changes_;
  RoutineHandle deletion_;
};

}  // namespace Quorvel
