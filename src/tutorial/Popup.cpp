#include "tutorial/Popup.h"

#include "commands/ColorTweens.h"
#include "commands/TransformTweens.h"
#include "core/extension/Extensions.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "core/types/Sounds.h"
#include "engine/render/DrawSystem.h"
#include "engine/ui/LayoutSystem.h"

namespace Quorvel::Tutorial {

RECORD(PopupData, message, y, localizeMessage, formatMessageWithCoin, sprite, soundToPlay, withMask,
       spriteAsset)
COMPONENT(Popup, Animatable,
          FIELDS(contentObject_, backgroundRectTransform_, textContentVLG_, messageText_, helpImage_,
                 tapToContinueObject_, tapToContinueText_, textRightPaddingWithHelpImage_,
                 textRightPaddingWithoutHelpImage_))

namespace {

constexpr int framesForLayout = 10;  // also until everything that it speaks of is lit and has found its place

}  // namespace

std::string PopupData::GetFormattedMessage() const {
  std::string text = message;
  if (localizeMessage) {
    text = Translate(message);
    if (text.empty() || text == message) return message;  // nobody has translated it
  }
  if (formatMessageWithCoin) text = Extension::FormatWith(text, AsSpriteTag(SpriteAsset::GoldCoin));
  if (spriteAsset != SpriteAsset::None) text = Extension::FormatWith(text, AsSpriteTag(spriteAsset));
  return Extension::AsTextWithHighlights(text);
}

void Popup::OnWake() {
  Animatable::OnWake();
  contentObject_->SetActive(false);
}

void Popup::Show(PopupData data, bool showTapToContinue, FindPlace findPlace) {
  const auto show = [](Popup* self, PopupData next, bool showsHint, FindPlace place) -> Routine {
    co_yield Routine(self->AnimateOutRoutine());
    self->data_ = std::move(next);
    self->showTapToContinue_ = showsHint;
    self->findPlace_ = std::move(place);
    co_yield Routine(self->AnimateInRoutine());
  };
  Play(show(this, std::move(data), showTapToContinue, std::move(findPlace)));
}

void Popup::SetData() {
  const bool hasPicture = data_.sprite != nullptr;
  helpImage_->Object().SetActive(hasPicture);
  if (hasPicture) {
    helpImage_->SetAlpha(1);
    helpImage_->SetSprite(data_.sprite);
  }
  glm::vec4 padding = textContentVLG_->Padding();  // left, bottom, right, top
  padding.z =
      static_cast<float>(hasPicture ? textRightPaddingWithHelpImage_ : textRightPaddingWithoutHelpImage_);
  textContentVLG_->SetPadding(padding);
  messageText_->SetText(data_.GetFormattedMessage());
  tapToContinueObject_->SetActive(showTapToContinue_);
  tapToContinueText_->SetAlpha(1);
}

void Popup::HandOverHelpImage() {
  helpImage_->SetAlpha(0);
  RepeatForever({});
  tapToContinueText_->SetAlpha(0);
}

void Popup::Place() {
  UiRect& rect = *UiRect::Of(Object());
  rect.SetAnchoredPosition(
      {0, findPlace_ ? findPlace_(data_.y, backgroundRectTransform_->Size().y) : data_.y});
}

void Popup::OnFrame() {
  Animatable::OnFrame();
  const glm::vec2 screen = GetEngine().System<DrawSystem>().ViewSize();
  if (std::exchange(screen_, screen) != screen) placings_ = framesForLayout;
  if (placings_ > 0) {
    --placings_;
    if (IsShown()) Place();
  }
}

Routine Popup::AnimateInRoutine() {
  PlayAudio(SoundEffectType::FTUEAppear);
  if (data_.soundToPlay) PlayAudio(*data_.soundToPlay);
  targetCanvasGroup_->SetAlpha(0);
  targetTransform_->SetLocalScale(glm::vec3(1));
  contentObject_->SetActive(true);
  SetData();
  co_yield Commands::WaitForFrames(framesForLayout);
  GetEngine().System<LayoutSystem>().Settle();
  Place();
  if (showTapToContinue_) {
    RepeatForever(Commands::Sequence(Commands::AlphaTo(tapToContinueText_, 0.7f, 0.5, Ease::InOutSin()),
                                     Commands::AlphaTo(tapToContinueText_, 1, 0.5, Ease::InOutSin())));
  }
  co_yield Commands::Parallel(
      Commands::AlphaTo(targetCanvasGroup_, 1, 1, Ease::OutElastic()),
      Commands::Sequence(Commands::ScaleTo(*targetTransform_, 1.075f, 0.2, Ease::InOutSin()),
                         Commands::ScaleTo(*targetTransform_, 0.95f, 0.3, Ease::InOutSin()),
                         Commands::ScaleTo(*targetTransform_, 1, 0.2, Ease::InOutSin())));
}

Routine Popup::AnimateOutRoutine() {
  if (!IsShown()) co_return;
  PlayAudio(SoundEffectType::FTUEDisappear);
  co_yield Commands::AlphaTo(targetCanvasGroup_, 0, 0.3);
  HideContent();
}

void Popup::Drop() {
  if (IsShown()) PlayAudio(SoundEffectType::FTUEDisappear);
  Play({});
  HideContent();
}

void Popup::HideContent() {
  RepeatForever({});
  contentObject_->SetActive(false);
}

}  // namespace Quorvel::Tutorial
