#include "ui/map/MenuPages.h"

#include "commands/ObjectRefs.h"
#include "commands/ValueTweens.h"
#include "engine/Engine.h"
#include "engine/input/InputSystem.h"
#include "presentation/popups/PopupManager.h"
#include "tutorial/FTUEManager.h"

namespace Quorvel {

COMPONENT(MenuPages, Component, FIELDS(map_, page_), METHODS(ShowPage, ShowMap))

void MenuPages::OnWake() {
  constexpr int abovePopups = 101;  // it leaves them the key while one is open
  backKey_ = GetEngine().System<InputSystem>().ListenToBack(abovePopups, [this] {
    if (!IsActiveAndEnabled() || PopupManager::Instance().GetCurrentPopup() || FTUEManager::IsScreenTaken())
      return false;
    if (!page_->IsScrolledIn()) return map_->CloseList();
    ShowMap();
    return true;
  });
  popupShown_ = PopupManager::Instance().PopupShown.Subscribe([this](PopupManager*, const ClassInfo*) {
    if (!page_->HasOpenedPopup()) ShowMap();
  });
  lessonStarted_ = FTUEManager::Instance().OnFTUEStarted.Subscribe([this] {
    if (!page_->HasOpenedPopup()) ShowMapAtOnce();
  });
}

void MenuPages::ShowPage() {
  if (page_->IsScrolledIn()) return;
  map_->OnScreenScrolledOut();
  if (!page_->Object().ActiveSelf()) {
    page_->Object().SetActive(true);
    page_->Rect().SetAnchoredPosition({Width(), 0});
  }
  page_->OnScreenScrolledIn();
  Slide(0);
}

void MenuPages::ShowMap() {
  if (!IsActiveAndEnabled()) return;  // behind a level: it comes back with the map
  if (LeavePage()) Slide(Width());
}

void MenuPages::ShowMapAtOnce() {
  LeavePage();
  slide_.Stop();
  page_->Object().SetActive(false);
}

bool MenuPages::LeavePage() {
  if (!page_->IsScrolledIn()) return false;
  page_->OnScreenScrolledOut();
  map_->OnScreenScrolledIn();
  return true;
}

float MenuPages::Width() const { return UiRect::Of(Object())->Size().x; }

void MenuPages::Slide(float to) {
  slide_.Stop();
  slide_ = StartRoutine(SlideTo(to), RoutineTime::Unscaled);
}

Routine MenuPages::SlideTo(float to) {
  constexpr double seconds = 0.3;
  co_yield Commands::ChangeTo(ToAnchorRef(&page_->Rect()), glm::vec2(to, 0), seconds, Ease::OutSin());
  if (!page_->IsScrolledIn()) page_->Object().SetActive(false);
}

}  // namespace Quorvel
