#include "meta/collectables/AlbumReports.h"

#include "analytics/AnalyticsEvents.h"
#include "analytics/records/GameRecords.h"
#include "analytics/records/LiveEventRecords.h"
#include "player/Grant.h"
#include "player/Lookups.h"

namespace Quorvel {

std::shared_ptr<AnalyticsItemReceivedData> AlbumReports::RecordOf(int albumId, std::string reason,
                                                                  kl::analytics::event::Action action) {
  auto record = GrantRecord(std::move(reason), "Collectables", action);
  record->SetCollectablesEventId(albumId);
  return record;
}

void AlbumReports::FireProgression(kl::analytics::event::GameTaskTimeline timeline, int albumId,
                                   int completedSets, std::string reason) {
  const auto record = std::make_shared<AnalyticsCollectablesProgressionData>();
  record->SetTimeline(timeline);
  record->SetCollectablesEventId(albumId);
  record->SetCollectablesCompletedSets(completedSets);
  record->SetReason(std::move(reason));
  Lookups::Analytics().FireCollectablesEventProgression(record);
}

void AlbumReports::AddDebit(AnalyticsItemReceivedData& record, int set, int card, int amount) {
  record.Set<std::int32_t>(fmt::format("collectable{}_{}Debit", card, set), amount);
}

void AlbumReports::Fire(const std::shared_ptr<AnalyticsItemReceivedData>& record) {
  Lookups::Analytics().FireItemReceived(record);
}

}  // namespace Quorvel
