#pragma once

#include <functional>
#include <memory>
#include <string>

namespace Quorvel {

// Why a popup did not open.
enum class PopupSkipResponse { None, RaiseError };

// What a caller hands to a popup. Each popup that needs more has a record derived from this one.
struct PopupBaseData {
  virtual ~PopupBaseData() = default;
  virtual std::string OfferId() const { return {}; }  // for analytics, when it is about an offer

  std::function<void()> OnCloseAction;                  // when closing begins
  std::function<void(PopupSkipResponse)> OnSkipAction;  // when the popup refuses to open
  std::function<void()> AfterAction;                    // when it is gone from the screen
};

using PopupData = std::shared_ptr<PopupBaseData>;

}  // namespace Quorvel
