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

}  // namespace Quorvel::View
