#include "debug/DebugMenuToggler.h"

#include "tutorial/FTUEManager.h"

namespace Quorvel {

COMPONENT(DebugMenuToggler, Component, FIELDS(debugPanelGO_, skipFTUE_, console_),
          METHODS(ToggleDebugMenu, OnSkipFTUEClicked))

void DebugMenuToggler::OnWake() { service_.emplace(static_cast<IDeveloperTools&>(*this)); }

void DebugMenuToggler::ToggleDebugMenu() {
  debugPanelGO_->Object().SetActive(!debugPanelGO_->Object().IsActive());
}

void DebugMenuToggler::OnSkipFTUEClicked() {
  if (FTUEManager::IsNotNull()) FTUEManager::Instance().AbortCurrentFTUE(false);
}

// A lesson that ends with the program finds the button gone.
void DebugMenuToggler::ShowSkip(bool isShown) {
  if (skipFTUE_) skipFTUE_->SetActive(isShown);
}

void DebugMenuToggler::OnFrame() {
  if (lessons_.empty() && FTUEManager::IsNotNull()) {
    FTUEManager& manager = FTUEManager::Instance();
    lessons_.push_back(manager.OnFTUEStarted.Subscribe([this] { ShowSkip(true); }));
    lessons_.push_back(manager.OnFTUEEnded.Subscribe([this] { ShowSkip(false); }));
    ShowSkip(manager.IsWithinFTUE());
  }
  // A camera of its own draws all of it above the lessons, rows that were just made included.
  if (structure_ == GetEngine().StructureVersion()) return;
  const std::string& layer = Object().Layer();
  Object().Walk([&](SceneObject& part) {
    if (part.Layer() != layer) part.SetLayer(layer);
  });
  structure_ = GetEngine().StructureVersion();
}

}  // namespace Quorvel
