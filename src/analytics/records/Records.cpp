#include "analytics/records/AccountRecords.h"
#include "analytics/records/GameRecords.h"

namespace Quorvel {

void AnalyticsItemReceivedData::SetSenderId(std::optional<kl::analytics::event::Identifier> value) {
  senderId_ = std::move(value);
  Set<std::string>("senderId", senderId_ ? std::optional(senderId_->value) : std::nullopt);
}

void AnalyticsItemReceivedData::SetTransactionUUID(const std::optional<Kelvora::UUID>& value) {
  transactionUUID_ = value;
  Set<std::string>("transactionUUID", value ? std::optional(value->ToString()) : std::nullopt);
}

AnalyticsJsonData::AnalyticsJsonData(Json data, std::string_view prefix)
    : Data(std::move(data)), IsReadable(Data.IsObject() && Data.Size() > 0) {
  if (!IsReadable) return;
  const bool isBlank = prefix.find_first_not_of(" \t\r\n") == std::string_view::npos;
  for (const JsonMember& member : Data.Members()) {
    DataDict[isBlank ? member.Key : fmt::format("{}.{}", prefix, member.Key)] = TextOfJson(member.Value);
  }
}

}  // namespace Quorvel
