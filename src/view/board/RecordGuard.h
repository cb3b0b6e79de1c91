#pragma once

#include <stdexcept>

#include "commands/Commands.h"

namespace Quorvel::View {

// A record names a card, rope or cloud that its view does not have.
class MissingView : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

// The same routine, but what breaks in it is logged with the record's name and ends only this record: the
// commands behind it go on.
Routine GuardRecord(Routine routine, std::string recordName);

}  // namespace Quorvel::View
