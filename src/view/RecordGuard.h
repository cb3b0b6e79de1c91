#pragma once

#include <stdexcept>

#include "view/BaseView.h"

// What becomes of records that cannot be shown. The level goes on.
namespace Quorvel::View {

// A record names a card, rope or cloud that its view does not have.
class MissingView : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

// The same routine, but what breaks in it is logged with the kind of record and ends only this record: the
// commands behind it go on.
Routine GuardRecord(Routine routine, ResultKind kind);

// For a record, or none, that the view has no method for: logs that, and shows nothing.
Routine SkipRecord(const Result::BaseResult* record, const ViewCore& view);

template <auto handler>
struct RecordHandler;
template <class View, class T, Routine (View::*handler)(std::shared_ptr<const T>)>
struct RecordHandler<handler> {
  using Record = T;
};

// Hands a record to the handler of its kind, guarded. A kind of the family without a handler doesn't compile;
// `elsewhere` counts those that other views play.
//
//   return PlayRecord<0, &WasteView::ShowDrawWildcard, &WasteView::ShowDestroyCards>(*this, result);
template <int elsewhere, auto... handlers, class View, class Family>
Routine PlayRecord(View& view, const std::shared_ptr<const Family>& record) {
  static_assert(elsewhere + sizeof...(handlers) ==
                    static_cast<std::size_t>(Family::Last) - static_cast<std::size_t>(Family::First) + 1,
                "each kind of record needs one handler");
  Routine routine;
  const auto isPlayedBy = [&]<auto handler>() {
    using T = typename RecordHandler<handler>::Record;
    if (record->Kind != T::First) return false;
    routine = (view.*handler)(std::static_pointer_cast<const T>(record));
    return true;
  };
  const bool isPlayed = record && (isPlayedBy.template operator()<handlers>() || ...);
  return isPlayed ? GuardRecord(std::move(routine), record->Kind) : SkipRecord(record.get(), view);
}

}  // namespace Quorvel::View
