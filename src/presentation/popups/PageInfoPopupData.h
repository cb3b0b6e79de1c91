#pragma once

#include "presentation/popups/PopupBaseData.h"

// Help in pages, as some events configure it. PopupBoardGameInfo shows it.
namespace Quorvel {

struct InfoValues {
  std::string title;
  std::vector<std::string> steps;
  std::vector<int> connectionsAfter;  // the steps, counted from 1, behind which an arrow leads on
};

// The pictures that a skin has for it. Pages and steps count from 1.
class InfoAddressable {
 public:
  virtual ~InfoAddressable() = default;
  virtual std::string InfoBackgroundAddress() const = 0;
  virtual std::string InfoNextArrowAddress() const = 0;
  virtual std::string GetInfoStep(int page, int step) const = 0;
};

struct PageInfoPopupData : PopupBaseData {
  std::vector<InfoValues> pages;
  std::shared_ptr<const InfoAddressable> infoAddressable;
};

}  // namespace Quorvel
