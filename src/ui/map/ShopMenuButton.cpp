#include "ui/map/ShopMenuButton.h"

#include "framework/DataFramework.h"
#include "meta/triggers/TriggerManager.h"

namespace Quorvel {

COMPONENT(ShopMenuButton, Component,
          FIELDS(shopButton_, (shopFromGoldButton_, MayBeUnbound), shopButtonRect_, shopButtonImage_,
                 longButtonSprite_, shortButtonSprite_, textGO_))

namespace {

void OpenShop() {
  DataFramework::Instance()->TriggerManager().ShowShopPopup(PopupShopReason::MenuButton, {},
                                                            {.allowAdProduct = true});
}

}  // namespace

void ShopMenuButton::OnWake() {
  for (const auto& button : {shopButton_, shopFromGoldButton_}) {
    if (button) taps_.push_back(button->Clicked.Subscribe(OpenShop));
  }
}

void ShopMenuButton::ToggleShort(bool isShort) {
  shopButtonRect_->SetSize(0, isShort ? ShortButtonWidth : LongButtonWidth);
  shopButtonRect_->SetAnchoredPosition(
      {isShort ? ShortXPosition : LongXPosition, shopButtonRect_->AnchoredPosition().y});
  shopButtonImage_->SetSprite(isShort ? shortButtonSprite_ : longButtonSprite_);
  textGO_->SetActive(!isShort);
}

}  // namespace Quorvel
