#pragma once

#include "sdk/analytics/records/Record.h"

// The binary encoding of Avro: a record's fields one after the other, without names. Whoever reads it needs
// the schema, which the collector finds by its number.
namespace Kelvora::Avro {

class Writer {
 public:
  std::string Take() { return std::move(bytes_); }

  template <class T>
  void Write(const T& value) {
    if constexpr (std::is_enum_v<T> || std::is_same_v<T, std::int32_t> || std::is_same_v<T, std::int64_t>) {
      Number(static_cast<std::int64_t>(value));
    } else if constexpr (std::is_same_v<T, bool>) {
      bytes_ += value ? '\1' : '\0';
    } else if constexpr (std::is_floating_point_v<T>) {
      Raw(&value, sizeof value);  // the lowest byte first, like this machine
    } else if constexpr (std::is_same_v<T, std::string>) {
      Number(static_cast<std::int64_t>(value.size()));
      bytes_ += value;
    } else if constexpr (std::is_same_v<T, kl::analytics::event::Bytes>) {
      Write(value.Content);
    } else if constexpr (std::is_base_of_v<UUID, T>) {
      Raw(value.Bytes.data(), value.Bytes.size());
    } else if constexpr (std::is_same_v<T, kl::analytics::event::Nothing>) {
    } else if constexpr (std::is_same_v<T, kl::analytics::event::Identifier>) {
      kl::analytics::event::WalkIdentifier(value,
                                           [this](const char*, const auto& field) { this->Write(field); });
    } else {
      value.Walk([this](const char*, const auto& field) { this->Write(field); });
    }
  }
  template <class T>
  void Write(const std::optional<T>& value) {
    Number(value ? 1 : 0);
    if (value) Write(*value);
  }
  template <class T>
  void Write(const kl::analytics::event::Given<T>& value) {
    Write(static_cast<const std::optional<T>&>(value));
  }
  template <class T>
  void Write(const std::vector<T>& items) {
    Block(items.size());
    for (const T& item : items) Write(item);
    if (!items.empty()) Number(0);
  }
  template <class T>
  void Write(const Quorvel::OrderedMap<std::string, T>& entries) {
    Block(entries.size());
    for (const auto& [key, value] : entries) Write(key), Write(value);
    if (!entries.empty()) Number(0);
  }

 private:
  void Block(std::size_t size) { Number(static_cast<std::int64_t>(size)); }
  void Raw(const void* from, std::size_t size) { bytes_.append(static_cast<const char*>(from), size); }
  // Small numbers of either sign take one byte, seven bits each.
  void Number(std::int64_t value) {
    auto bits = static_cast<std::uint64_t>(value) << 1 ^ static_cast<std::uint64_t>(value >> 63);
    for (; bits > 0x7f; bits >>= 7) bytes_ += static_cast<char>((bits & 0x7f) | 0x80);
    bytes_ += static_cast<char>(bits);
  }

  std::string bytes_;
};

template <class T>
std::string Encode(const T& record) {
  Writer writer;
  writer.Write(record);
  return writer.Take();
}

}  // namespace Kelvora::Avro
