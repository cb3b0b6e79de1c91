#include "ui/widgets/Button.h"

#include "analytics/AnalyticsDataDispatcher.h"
#include "analytics/records/AccountRecords.h"

namespace Quorvel {

ENUM(ButtonTag, Default, MenuBar, None)
COMPONENT(Button, UiButton, FIELDS(tag_))
COMPONENT(Toggle, UiToggle, FIELDS())

namespace {

void ReportTap(const SceneObject& object, const PointerEvent& event) {
  auto* analytics = Service<AnalyticsDataDispatcher>::Get();
  if (!analytics) return;
  auto data = std::make_shared<AnalyticsUserInputData>();
  data->SetAction("OnPointerClick");
  data->SetTouchPos(fmt::format("({:.2f}, {:.2f})", event.Position.x, event.Position.y));
  data->SetComponentPath(object.Path());
  analytics->FireUITouched(data);
}

}  // namespace

void Button::OnPointerClick(const PointerEvent& event) {
  ReportTap(Object(), event);
  UiButton::OnPointerClick(event);
}

void Toggle::OnPointerClick(const PointerEvent& event) {
  ReportTap(Object(), event);
  UiToggle::OnPointerClick(event);
}

}  // namespace Quorvel
