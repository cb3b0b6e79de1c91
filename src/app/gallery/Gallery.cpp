#include "app/gallery/Gallery.h"

#include "engine/animation/Animator.h"
#include "engine/Engine.h"
#include "engine/render/SpriteLibrary.h"
#include "engine/template/Template.h"
#include "engine/text/TextStyle.h"
#include "engine/ui/Canvas.h"

namespace Quorvel {

void Gallery::OnTabChanged(bool isOn) {
  if (!isOn) return;
  for (std::size_t i = 0; i < std::min(tabs_.size(), pages_.size()); ++i)
    pages_[i]->SetActive(tabs_[i]->IsOn());
}

void Gallery::ShowPage(std::size_t index) { tabs_.at(index)->SetOn(true); }

void StyleSamples::OnWake() {
  const auto add = [this](const std::string& style, const std::string& text) {
    SceneObject* row = Instantiate("gallery/StyleRow", &Content()->Object());
    for (const char* side : {"dark", "light"}) {
      Label& label = *row->Find(side)->Get<Label>();
      label.SetStyle(style);
      label.SetText(text);
    }
  };
  add("plain", "Ласточка · 燕子 · つばめ · 제비");
  add("small",
      "<size=130%>Large</size> <color=amber>amber</color> <b>bold</b> <u>line</u> <sprite=\"GoldCoin\" "
      "index=0> "
      "in one text of two lines");
  const std::vector<std::string>& names = GetEngine().System<StyleBook>().Names();
  for (const std::string& name : names) add(name, name);
}

void PictureSamples::OnWake() {
  for (const std::string& name : GetEngine().System<SpriteLibrary>().Names()) {
    SceneObject* cell = Instantiate("gallery/PictureCell", content.Get());
    cell->Find("picture")->Get<UiImage>()->SetSprite(GetEngine().System<SpriteLibrary>().Get(name));
    cell->Find("caption")->Get<Label>()->SetText(name);
  }
}

void ControlSamples::OnWake() {
  for (const char* icon :
       {"gold", "wildcard", "undo", "star", "heart", "gift", "dice", "key", "crown", "clock"}) {
    SceneObject* button = Instantiate("ui/IconButton", &row_->Content()->Object());
    button->Find("face/icon")
        ->Get<UiImage>()
        ->SetSprite(GetEngine().System<SpriteLibrary>().Get(std::string("icons/") + icon));
    button->Get<UiButton>()->BindClick("OnCounted");
  }
}

void ControlSamples::OnFrame() {
  const auto time = static_cast<float>(GetEngine().Time());
  fill_->SetFillAmount(0.5f - 0.5f * std::cos(time));
  dial_->SetFillAmount(std::fmod(time * 0.25f, 1.0f));
}

void ControlSamples::OnCounted() { count_->SetText(fmt::format("{} taps", ++taps_)); }
void ControlSamples::OnPopup() { Instantiate("gallery/Popup", &Canvas::Above(Object())->Root().Object()); }

void GalleryPopup::OnStart() { Object().Get<Animator>()->Play("MoveIn"); }

void GalleryPopup::OnCloseButtonClicked() {
  if (!std::exchange(isOpen_, false)) return;
  Object().Get<CanvasGroup>()->SetInteractable(false);
  Object().Get<Animator>()->Play("MoveOut");
}

COMPONENT(Gallery, Component, FIELDS((tabs_, MayBeUnbound), (pages_, MayBeUnbound)), METHODS(OnTabChanged))
COMPONENT(StyleSamples, ScrollArea)
COMPONENT(PictureSamples, Component, FIELDS(content))
COMPONENT(ControlSamples, Component, FIELDS(count_, fill_, dial_, row_), METHODS(OnCounted, OnPopup))
COMPONENT(GalleryPopup, Component, FIELDS(), METHODS(OnFadedIn, OnFadedOut, OnCloseButtonClicked))

}  // namespace Quorvel
