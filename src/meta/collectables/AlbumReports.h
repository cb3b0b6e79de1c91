#pragma once

#include <memory>
#include <string>

#include "sdk/analytics/records/Action.h"
#include "sdk/analytics/records/GameTask.h"

namespace Quorvel {

struct AnalyticsItemReceivedData;

// What the album gives and takes is reported alike, with the number of the album.
namespace AlbumReports {

std::shared_ptr<AnalyticsItemReceivedData> RecordOf(
    int albumId, std::string reason,
    kl::analytics::event::Action action = kl::analytics::event::Action::Bonus);
void FireProgression(kl::analytics::event::GameTaskTimeline timeline, int albumId, int completedSets,
                     std::string reason);
// So many copies of a sticker go.
void AddDebit(AnalyticsItemReceivedData& record, int set, int card, int amount);
void Fire(const std::shared_ptr<AnalyticsItemReceivedData>& record);

}  // namespace AlbumReports
}  // namespace Quorvel
