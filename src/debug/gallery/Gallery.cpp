/*
 * Fills the gallery's pages with samples of text styles, sprites and controls, and switches
 * between the pages by tabs. The sample pages build their content from templates when they wake,
 * out of the names that the style book and the sprite library know or a fixed list of icons.
 * ControlSamples also moves its fill images every frame.
 */
#include "debug/gallery/Gallery.h"

#include "engine/animation/Animator.h"
#include "engine/Engine.h"
#include "engine/render/SpriteLibrary.h"
#include "engine/template/Template.h"
#include "engine/text/TextStyle.h"
#include "engine/ui/Canvas.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel {

COMPONENT(Gallery, Component, FIELDS((tabs_, MayBeUnbound), (pages_, MayBeUnbound)), METHODS(OnTabChanged))
COMPONENT(StyleSamples, ScrollArea)
COMPONENT(PictureSamples, Component, FIELDS(content_))
COMPONENT(ControlSamples, Component, FIELDS(count_, fill_, dial_, row_), METHODS(OnCounted, OnPopup))
COMPONENT(GalleryPopup, PopupBase)

void Gallery::OnTabChanged(bool isOn) {
  // A change of tabs reports the one switched off as well; the one switched on is enough to
  // refresh all pages.
  if (!isOn) return;
  // Stops at the shorter list, so a tab without a page, or the reverse, is passed over.
  for (std::size_t i = 0; i < std::min(tabs_.size(), pages_.size()); ++i)
    pages_[i]->SetActive(tabs_[i]->IsOn());
}

// Goes through the toggle, so tab and page change together. An index past the end throws.
void Gallery::ShowPage(std::size_t index) { tabs_.at(index)->SetOn(true); }

void StyleSamples::OnWake() {
  using Sample = std::pair<std::string, std::string>;  // style and text
  constexpr const char* tags =
      "<size=130%>Large</size> <color=amber>amber</color> <b>bold</b> <u>line</u> <sprite=\"GoldCoin\" "
      "index=0> in one text of two lines";
  std::vector<Sample> dark{{"plain", "Ласточка · 燕子 · つばめ · 제비"}, {"small", tags}};
  std::vector<Sample> paper{{"body", "Ласточка · 燕子 · つばめ · 제비"}, {"note", tags}};
  StyleBook& styles = GetEngine().System<StyleBook>();
  for (const std::string& name : styles.Names()) {
    const TextStyle& style = *styles.Find(name);
    // Outlined styles are shown on both grounds, light ones without an outline only on dark, the
    // rest only on paper. A green of 0.8 without an outline lands on dark alone, so each style
    // appears at least once.
    const bool isOutlined = style.Outline.Width > 0, isLight = style.Face.G > 0.6f;
    if (isOutlined || isLight) dark.emplace_back(name, name);
    if (isOutlined || !isLight) paper.emplace_back(name, name);
  }
  for (std::size_t i = 0; i < std::max(dark.size(), paper.size()); ++i) {
    SceneObject* row = Instantiate("gallery/StyleRow", &Content()->Object());
    const auto write = [&](const char* side, const std::vector<Sample>& samples) {
      // The lists differ in length; the shorter one leaves its side of the remaining rows as the
      // template has it.
      if (i >= samples.size()) return;
      Label& label = *row->Find(side)->Get<Label>();
      label.SetStyle(samples[i].first);
      label.SetText(samples[i].second);
    };
    write("dark", dark);
    write("paper", paper);
  }
}

void PictureSamples::OnWake() {
  for (const std::string& name : GetEngine().System<SpriteLibrary>().Names()) {
    SceneObject* cell = Instantiate("gallery/PictureCell", content_.Get());
    cell->Find("picture")->Get<UiImage>()->SetSprite(GetEngine().System<SpriteLibrary>().Get(name));
    // Without a slash rfind gives npos, and adding 1 wraps it to 0: the first line stays empty and
    // the second holds the whole name. With one, icons/gold splits into icons/ and gold.
    const std::size_t slash = name.rfind('/') + 1;
    cell->Find("caption")->Get<Label>()->SetText(name.substr(0, slash) + "\n" + name.substr(slash));
  }
}

void ControlSamples::OnWake() {
  for (const char* icon :
       {"gold", "wildcard", "undo", "star", "chest", "gift", "dice", "key", "crown", "book"}) {
    SceneObject* button = Instantiate("ui/IconButton", &row_->Content()->Object());
    button->Find("face/icon")
        ->Get<UiImage>()
        ->SetSprite(GetEngine().System<SpriteLibrary>().Get(std::string("icons/") + icon));
    // Bound by name, so it must match the entry under METHODS above.
    button->Get<UiButton>()->BindClick("OnCounted");
  }
}

void ControlSamples::OnFrame() {
  const auto time = static_cast<float>(GetEngine().Time());
  // Swings smoothly from 0 to 1 and back, starting empty at time 0 and full at pi.
  fill_->SetFillAmount(0.5f - 0.5f * std::cos(time));
  // Climbs evenly and drops back to 0 every 4 units of time; at 6 it stands at 0.5.
  dial_->SetFillAmount(std::fmod(time * 0.25f, 1.0f));
}

// Counts before it writes, so the first tap shows 1.
void ControlSamples::OnCounted() { count_->SetText(fmt::format("{} taps", ++taps_)); }
void ControlSamples::OnPopup() { PopupManager::Instance().ShowPopup<GalleryPopup>(); }

}  // namespace Quorvel
