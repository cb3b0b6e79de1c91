/*
 * Rebuilds records from Avro bytes, which carry neither names nor types. Decode starts Read on a
 * record, whose Walk visits the fields in turn, and each visit picks the Read overload for the
 * field's type. They all take their bytes from the front of left_ through Take. A fault empties
 * left_, so the reads that remain run out quickly without a check after each, and Decode then
 * gives nothing.
 */
#pragma once

#include <cstring>

#include "sdk/analytics/records/Record.h"

namespace Kelvora::Avro {

// Reads what Avro.h writes, for collectors and tests. The bytes may come from anywhere: after the first fault
// nothing more is read.
class Reader {
  auto Fields() {
    return [this](const char*, auto& field) { this->Read(field); };
  }

 public:
  explicit Reader(std::string_view bytes) : left_(bytes) {}
  bool IsGood() const { return isGood_; }
  bool IsAtEnd() const { return isGood_ && left_.empty(); }

  template <class T>
  void Read(T& value) {
    if constexpr (std::is_enum_v<T>) {
      const std::int64_t number = Number();
      value = static_cast<T>(number);
      // The limits are tested first, so SymbolOf is only asked about 0 to 1000. An empty symbol
      // means that the choice has no such value.
      if (number < 0 || number > 1'000 || kl::analytics::event::SymbolOf(value).empty()) Refuse();
    } else if constexpr (std::is_same_v<T, std::int32_t> || std::is_same_v<T, std::int64_t>) {
      const std::int64_t number = Number();
      value = static_cast<T>(number);
      // The cast wraps what doesn't fit: 2147483648 becomes -2147483648 as a 32-bit number,
      // differs from what was read and is refused.
      if (value != number) Refuse();
    } else if constexpr (std::is_same_v<T, bool>) {
      char byte = 0;
      Raw(&byte, 1);
      value = byte == 1;
    } else if constexpr (std::is_floating_point_v<T>) {
      Raw(&value, sizeof value);
    } else if constexpr (std::is_same_v<T, std::string>) {
      const std::string_view text = Take(Number());
      value.assign(text);
    } else if constexpr (std::is_same_v<T, kl::analytics::event::Bytes>) {
      Read(value.Content);
    } else if constexpr (std::is_base_of_v<UUID, T>) {
      Raw(value.Bytes.data(), value.Bytes.size());
    } else if constexpr (std::is_same_v<T, kl::analytics::event::Nothing>) {
    } else if constexpr (std::is_same_v<T, kl::analytics::event::Identifier>) {
      kl::analytics::event::WalkIdentifier(value, Fields());
    } else if constexpr (std::is_same_v<T, kl::analytics::event::EventHeader>) {
      kl::analytics::event::WalkHeader(value, Fields());
    } else {
      value.Walk(Fields());
    }
  }
  template <class T>
  void Read(std::optional<T>& value) {
    const std::int64_t branch = Number();
    value.reset();
    if (branch == 1) {
      Read(value.emplace());
    } else if (branch != 0) {
      Refuse();
    }
  }
  template <class T>
  void Read(kl::analytics::event::Given<T>& value) {
    // Without this overload a Given would match the general Read exactly and be walked like a
    // record.
    Read(static_cast<std::optional<T>&>(value));
  }
  template <class T>
  void Read(std::vector<T>& items) {
    items.clear();
    Blocks([&] { Read(items.emplace_back()); });
  }
  template <class T>
  void Read(Quorvel::OrderedMap<std::string, T>& entries) {
    entries.clear();
    Blocks([&] {
      std::string key;
      Read(key);
      Read(entries[key]);
    });
  }

 private:
  void Refuse() {
    isGood_ = false;
    left_ = {};
  }
  std::string_view Take(std::int64_t size) {
    if (size < 0 || static_cast<std::uint64_t>(size) > left_.size()) {
      Refuse();
      return {};
    }
    const std::string_view taken = left_.substr(0, static_cast<std::size_t>(size));
    left_.remove_prefix(taken.size());
    return taken;
  }
  void Raw(void* to, std::size_t size) {
    const std::string_view bytes = Take(static_cast<std::int64_t>(size));
    if (!bytes.empty()) std::memcpy(to, bytes.data(), bytes.size());
  }
  std::int64_t Number() {
    std::uint64_t bits = 0;
    // Seven bits come in each byte, lowest first, with the top bit set while more follow; ten
    // bytes are the most. The sign sits in the lowest bit: the byte 3 gives 1 ^ -1, which is -2,
    // and the bytes 0x80 0x01 give 128 and so 64.
    for (int shift = 0; shift < 64; shift += 7) {
      const std::string_view byte = Take(1);
      if (byte.empty()) return 0;
      bits |= static_cast<std::uint64_t>(byte[0] & 0x7f) << shift;
      if (!(byte[0] & 0x80))
        return static_cast<std::int64_t>(bits >> 1) ^ -static_cast<std::int64_t>(bits & 1);
    }
    Refuse();
    return 0;
  }
  // Lists and maps come in blocks, of which the last one is empty. A negative size is followed by the bytes.
  template <class F>
  void Blocks(F&& item) {
    for (std::int64_t size = Number(); size != 0 && isGood_; size = Number()) {
      if (size < 0) Number();
      // A size of -3 stands for three items. Subtracting unsigned numbers also works for the
      // smallest int64, which has no positive counterpart.
      const std::uint64_t count =
          size < 0 ? 0 - static_cast<std::uint64_t>(size) : static_cast<std::uint64_t>(size);
      if (count > left_.size()) return Refuse();  // everything that is sent takes a byte at least
      for (std::uint64_t i = 0; i < count && isGood_; ++i) item();
    }
  }

  std::string_view left_;
  bool isGood_ = true;
};

template <class T>
std::optional<T> Decode(std::string_view bytes) {
  Reader reader(bytes);
  T record;
  reader.Read(record);
  // Bytes left over count as a fault too, so a record is only given when it uses up the input
  // exactly.
  return reader.IsAtEnd() ? std::optional<T>(std::move(record)) : std::nullopt;
}

}  // namespace Kelvora::Avro
