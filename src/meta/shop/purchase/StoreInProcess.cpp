/*
 * Plays the store inside the program: Buy adds a payment, which stays in the list and its file
 * until Finish names it. ListProducts has to come first, as Buy refuses what it can't find.
 * Payments that were never finished are read back at the next start; without a file path they live
 * in memory only.
 */
#include "meta/shop/purchase/StoreInProcess.h"

#include "base/Files.h"
#include "base/Log.h"
#include "base/Records.h"
#include "commands/Commands.h"
#include "framework/config/GameConfiguration.h"
#include "framework/MainThreadDispatcher.h"
#include "sdk/common/UUID.h"

namespace Quorvel {

RECORD(StorePayment, storeId, transactionId, receipt, isTest, isPromo, isRestored)

namespace {

constexpr double usualSeconds = 0.2;

// As one store writes them: a document with another one in a text.
std::string ReceiptOf(const std::string& storeId, const std::string& transactionId) {
  Json order;
  order.Set("orderId", transactionId);
  order.Set("productId", storeId);
  Json receipt;
  // The order goes in as text, so a reader has to parse twice.
  receipt.Set("json", order.Write());
  receipt.Set("signature", "local");
  return receipt.Write();
}

std::string PriceTextOf(Decimal price) {
  std::string text = fmt::format("{:.2f} €", price.ToDouble());
  // 4.99 becomes "4,99 €". The format groups no thousands, so the decimal point is the only one to
  // replace.
  std::ranges::replace(text, '.', ',');
  return text;
}

}  // namespace

StoreInProcess::StoreInProcess(std::filesystem::path file) : file_(std::move(file)) {
  // With an error code the check doesn't throw; a path that can't be reached counts as no file.
  std::error_code unreachable;
  if (file_.empty() || !std::filesystem::exists(file_, unreachable)) return;
  const auto json = Files::ReadJson(file_);
  if (json) {
    payments_ = FromJson<std::vector<StorePayment>>(*json);
  } else {
    Log::Error("The store's payments cannot be read: {}", json.error());
    // Has to happen before the next Keep, which writes to the same path.
    Files::KeepDamaged(file_);
  }
}

void StoreInProcess::ListProducts(const GameConfigurationWrapper& configuration) {
  products_.clear();
  for (const auto& product : configuration.products) {
    const Decimal price = PriceOfTier(product->price.tier);
    if (!product->price.storeId.empty())
      products_.push_back({product->price.storeId, PriceTextOf(price), price, "EUR"});
  }
}

// The pointer leads into the list and holds only until ListProducts fills it anew.
const StoreProduct* StoreInProcess::Find(std::string_view storeId) const {
  const auto found = std::ranges::find(products_, storeId, &StoreProduct::StoreId);
  return found == products_.end() ? nullptr : &*found;
}

void StoreInProcess::Buy(const std::string& storeId, OnPaid onEnd) {
  // An unknown product is refused whatever Next says, and that refusal comes after the delay like
  // any other answer.
  const std::string refusal = !Find(storeId)               ? "ProductUnavailable"
                              : Next == Behaviour::Refuses ? "UserCancelled"
                                                           : "";
  if (refusal.empty() && Next == Behaviour::NeverAnswers) return;
  // The payment is made at once and onEnd is dropped: it can only be found among the unfinished
  // ones.
  if (refusal.empty() && Next == Behaviour::PaidUnheard) return static_cast<void>(Pay(storeId));
  const auto answer = [this, storeId, refusal, onEnd = std::move(onEnd)] {
    using Answer = std::expected<StorePayment, std::string>;
    // Pay runs after the delay, not at the tap, so a slow purchase leaves no payment if the
    // program ends before.
    onEnd(refusal.empty() ? Answer(Pay(storeId)) : std::unexpected(refusal));
  };
  RunBeyondScreen(Commands::DelayedAction(Next == Behaviour::IsSlow ? SlowSeconds : usualSeconds, answer));
}

// It is on the disk before anybody hears of it.
StorePayment StoreInProcess::Pay(const std::string& storeId) {
  const std::string transactionId = Kelvora::UUID::Create().ToString();
  payments_.emplace_back(storeId, transactionId, ReceiptOf(storeId, transactionId), NextKind.isTest,
                         NextKind.isPromo, NextKind.isRestored);
  Keep();
  return payments_.back();
}

void StoreInProcess::Finish(const std::string& transactionId) {
  // An unknown or already finished transaction leaves the file untouched.
  if (std::erase_if(payments_, [&](const auto& one) { return one.transactionId == transactionId; }) > 0)
    Keep();
}

void StoreInProcess::Keep() const {
  if (file_.empty()) return;
  const auto written = Files::Write(file_, ToJson(payments_).Write(), Files::Readers::Owner);
  // A failed write is only logged: the payment still counts in this run, but the next start won't
  // find it unless a later write succeeds.
  if (!written) Log::Error("The store's payments cannot be kept: {}", written.error());
}

}  // namespace Quorvel
