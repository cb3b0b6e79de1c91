#pragma once

#include "engine/text/Label.h"
#include "engine/ui/UiControl.h"
#include "framework/config/GameConfigLoader.h"
#include "presentation/popups/PopupBase.h"

namespace Quorvel {

struct VersionUpdateData : PopupBaseData {
  explicit VersionUpdateData(VersionStatus status) : Status(status) {}
  VersionStatus Status;
};

// Leads to the newest version of the game. It can't be closed when this one may not be played any more.
class PopupVersionUpdate : public PopupBase {
  COMPONENT_BODY(PopupVersionUpdate)
 public:
  void SetData(const PopupData& popupData) override;
  bool IsClosable() const override { return status_ != VersionStatus::Deprecated; }
  void OnUpdateButtonClicked();

 private:
  Handle<Label> headerTextField_, messageTextField_;
  Handle<UiButton> closeButton_;
  VersionStatus status_ = VersionStatus::Running;
};

}  // namespace Quorvel
