#include "player/UserProgress.h"

#include "core/DateTime.h"

namespace Quorvel {

int UserProgress::LevelIndex() const { return OldLevelIndex(); }
int UserProgress::OldLevelIndex() const { return levelIndex_.Value(); }

const std::set<std::string>& UserProgress::PlayedFTUEs() const {
  if (playedCacheText_ != playedFTUEs_.Value()) {
    playedCacheText_ = playedFTUEs_.Value();
    playedCache_.clear();
    const auto names = Json::Parse(playedCacheText_);
    for (const Json& name : names ? names->Items() : Json::List()) playedCache_.insert(name.Text());
  }
  return playedCache_;
}

void UserProgress::SetPlayedFTUEs(const std::set<std::string>& names) {
  playedFTUEs_.SetValue(Json(Json::List(names.begin(), names.end())).Write());
}

}  // namespace Quorvel
