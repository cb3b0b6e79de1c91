#pragma once

#include "sdk/common/more/DataValue.h"

// What turns one dictionary into another, as a list of entries that can travel as JSON:
//   [path]            deletes; a place in a list takes everything behind it along
//   [path, value]     sets
//   [path<<, value]   appends to the list there; GetDelta never writes it
//
// A dictionary below the top whose entries all changed is sent whole. Keys that hold a backslash or end with
// "<<" have no path of their own and travel only inside of what is sent whole.
namespace Kelvora::Data {

ListRef GetDelta(const DictionaryRef& before, const DictionaryRef& after);

// A copy of the tree, changed. Throws DataError for a path that is none, and ArgumentError for an entry
// without one.
Value ApplyDelta(const Value& tree, const ListRef& delta);
// Changes the tree itself, which keeps what came before a failure.
Value ApplyDeltaInPlace(const Value& tree, const ListRef& delta);

bool isDelta(const List& list);
List GetKeysFromDeltas(const List& list);  // the paths; none when the list is no delta
List GetKeys(const Value& value);          // the same for a list, the keys for a dictionary

// Numbers are compared by their value, whatever their types.
bool ValuesEqual(const Value& a, const Value& b);

}  // namespace Kelvora::Data
