#pragma once

#include <filesystem>

#include "core/services/Store.h"

namespace Quorvel {

class GameConfigurationWrapper;

// The store of a device that has none: it is there at once and lists nothing, so nothing is sold for money.
// Tests and the developer menu let it list products and behave like the real ones.
class StoreInProcess : public IStore {
 public:
  enum class Behaviour {
    Sells,
    Refuses,       // as when the player cancels
    IsSlow,        // sells after some seconds
    NeverAnswers,  // and takes nothing
    PaidUnheard    // takes the money, and the answer gets lost: as if the program had ended
  };
  static constexpr double SlowSeconds = 5;

  // Keeps unfinished payments in `file`, or nowhere without one.
  explicit StoreInProcess(std::filesystem::path file);

  void ListProducts(const GameConfigurationWrapper& configuration);  // everything that has a store id
  Behaviour Next = Behaviour::Sells;
  StorePayment NextKind;  // test, promotional, restored: as this one

  bool IsReady() const override { return true; }
  void Fetch(const std::vector<std::string>&) override {}
  const StoreProduct* Find(std::string_view storeId) const override;
  void Buy(const std::string& storeId, OnPaid onEnd) override;
  std::vector<StorePayment> Unfinished() const override { return payments_; }
  void Finish(const std::string& transactionId) override;

 private:
  StorePayment Pay(const std::string& storeId);
  void Keep() const;

  std::filesystem::path file_;
  std::vector<StoreProduct> products_;
  std::vector<StorePayment> payments_;
};

}  // namespace Quorvel
