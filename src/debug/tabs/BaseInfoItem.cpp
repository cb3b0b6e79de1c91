#include "debug/tabs/BaseInfoItem.h"

#include "core/extension/DateTimeExtension.h"
#include "engine/text/RichText.h"
#include "engine/ui/LayoutSystem.h"

namespace Quorvel {

COMPONENT(BaseInfoItem, Component,
          FIELDS(nameText_, activateButton_, deactivateButton_, expandButton_, expandButtonText_, infoText_,
                 extraInfoGO_, infoRectTransform_, backgroundImage_),
          METHODS(Activate, Deactivate, ToggleExpand))

std::string DateText(std::int64_t timestamp) {
  const auto date = Extension::ToValidDateTime(timestamp);
  return date ? Extension::ToAnalyticsDateString(*date) : "none";
}

void BaseInfoItem::OnWake() {
  activateButton_->BindClick("Activate");
  deactivateButton_->BindClick("Deactivate");
  expandButton_->BindClick("ToggleExpand");
}

void BaseInfoItem::ToggleExpand() {
  isExpanded_ = !isExpanded_;
  expandButtonText_->SetText(isExpanded_ ? "-" : "+");
  extraInfoGO_->SetActive(isExpanded_);
  FitHeight();
  GetEngine().System<LayoutSystem>().Settle();
}

void BaseInfoItem::FitHeight() {
  const float width = UiRect::Of(infoText_->Object())->Size().x;
  infoRectTransform_->SetSize(
      1, isExpanded_ ? infoText_->PreferredSize(width).y + ContractedHeight : ContractedHeight);
}

namespace {

// The verdicts of the segment's criteria, with which the report ends, are told apart at a glance.
std::string WithColours(const std::string& info) {
  std::string text = WithoutTags(info);
  const auto colour = [&](std::string_view verdict, std::string_view with) {
    std::size_t at = text.find("Segmentations:");
    while ((at = text.find(verdict, at)) != std::string::npos) {
      text.replace(at, verdict.size(), with);
      at += with.size();
    }
  };
  colour(": True\n", ": <color=sprout>True</color>\n");
  colour(": False\n", ": <color=rose>False</color>\n");
  return text;
}

}  // namespace

void BaseInfoItem::ShowState(bool fits, bool isActive, std::string info) {
  backgroundImage_->SetTint(fits ? ValidSegmentationColor : InvalidSegmentationColor);
  activateButton_->SetInteractable(!isActive);
  deactivateButton_->SetInteractable(isActive);
  infoText_->SetText(WithColours(info));
  if (isExpanded_) FitHeight();
}

}  // namespace Quorvel
