/*
 * Turns JSON text into trees and trees into JSON text. Parse cuts the text down to its first
 * value, hands that to the base reader and rebuilds the outcome as shared dictionaries and lists;
 * a failure of either step ends in Refuse, which throws with the reason and the whole text. For
 * writing, a Writer made for the one call walks the tree recursively and appends to its Text.
 */
#include "sdk/common/more/DataJson.h"

#include <algorithm>
#include <cmath>

#include "base/Json.h"
#include "sdk/common/Log.h"
#include "sdk/common/more/NameOrder.h"

namespace Kelvora::Data {
namespace {

using Quorvel::Json;

const Logger& JsonLog() {
  static const Logger log("Kelvora.CommonSdk.Data.JSON");
  return log;
}

// The text up to the end of its first value; nothing when it ends before.
std::optional<std::string_view> FirstValue(std::string_view text) {
  // Counts open brackets: in {"a":[1]} x the depth goes 1, 2, 1, 0, and the cut falls right behind
  // the last brace. Brackets aren't matched by kind here; that is left to the reader.
  int depth = 0;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const char c = text[i];
    if (c == '"') {
      for (++i; i < text.size() && text[i] != '"'; ++i) {
        // Steps over the escaped character, so that an escaped quote doesn't end the text.
        if (text[i] == '\\') ++i;
      }
      if (i >= text.size()) return text;  // the reader says what is wrong
    } else if (c == '{' || c == '[') {
      ++depth;
      continue;
    } else if (c == '}' || c == ']') {
      --depth;
    } else if (std::string_view(" \t\r\n").contains(c) || depth > 0) {
      continue;
    } else {
      // A bare word such as a number or true runs up to the next separator: "12, 5" gives "12".
      // The search starts behind the first character, so a stray comma still yields something for
      // the reader to judge.
      return text.substr(0, text.find_first_of(" \t\r\n,:[]{}\"", i + 1));
    }
    // Below zero there was a closing bracket that nothing opened; the text up to it goes to the
    // reader as well.
    if (depth <= 0) return text.substr(0, i + 1);
  }
  return {};
}

// For an error about an object key, the words between "unexpected " and the next semicolon are put
// in front of the full message. Other errors keep their own text.
std::string ReasonOf(const Quorvel::JsonError& error) {
  const std::string_view message = error.Message;
  const std::size_t token = message.find("unexpected ");
  if (!message.contains("object key") || token == std::string_view::npos) return error.ToText();
  const std::string_view found = message.substr(token + std::string_view("unexpected ").size());
  return fmt::format("Expected PropertyName: TokenType: {}, reader: {}", found.substr(0, found.find(';')),
                     error.ToText());
}

Value FromJson(const Json& json) {
  switch (json.GetKind()) {
    case Json::Kind::Null:
      return {};
    case Json::Kind::Bool:
      return json.Bool();
    case Json::Kind::Int:
      return json.Int();
    case Json::Kind::Double:
      return json.Double();
    case Json::Kind::Text:
      return json.Text();
    case Json::Kind::List: {
      const auto list = std::make_shared<List>();
      for (const Json& item : json.Items()) list->push_back(FromJson(item));
      return list;
    }
    case Json::Kind::Object: {
      const auto dictionary = std::make_shared<Dictionary>();
      for (const Quorvel::JsonMember& member : json.Members()) {
        (*dictionary)[member.Key] = FromJson(member.Value);
      }
      return dictionary;
    }
  }
  return {};
}

// Holds the state of one run: the text so far and the depth, which WriteAll raises and lowers in
// pairs around the items of a container.
class Writer {
 public:
  Writer(bool isIndented, bool isSorted) : isIndented_(isIndented), isSorted_(isSorted) {}

  std::string Text;

  void Write(const Value& value) {
    std::visit(
        [&]<class T>(const T& held) {
          // The branch is picked at compile time for each type that a Value can hold. A type that
          // no branch names ends up as a placeholder.
          if constexpr (std::same_as<T, std::monostate>) {
            Text += "null";
          } else if constexpr (std::same_as<T, bool> || std::same_as<T, double> ||
                               std::same_as<T, std::string>) {
            Text += Json(held).Write();
          } else if constexpr (std::same_as<T, float>) {
            WriteFloat(held);
          } else if constexpr (Integer<T> || std::same_as<T, Quorvel::Decimal>) {
            Text += TextOf(value);
          } else if constexpr (std::same_as<T, DictionaryRef>) {
            WriteDictionary(*held);
          } else if constexpr (std::same_as<T, ListRef>) {
            WriteAll('[', *held, ']', [&](const Value& item) { Write(item); });
          } else {
            WritePlaceholder(TypeNameOf(value.Held()));
          }
        },
        value.Held());
  }

 private:
  void WritePlaceholder(const std::string& type) {
    JsonLog().Info("Stringify(): Unsupported type {}, ignoring", type);
    Text += Json("???" + type + "???").Write();
  }

  void WriteFloat(float number) {  // with its own digits, not those of the double next to it
    const std::string digits = std::isfinite(number) ? fmt::format("{}", number) : "null";
    Text += digits;
    // 3.0f formats as "3" and gets ".0", so that it reads back as a double and not as a whole
    // number. The search also finds an exponent and the "n" of null, which must stay as they are.
    if (digits.find_first_of(".en") == std::string::npos) Text += ".0";
  }

  void WriteDictionary(const Dictionary& dictionary) {
    // Sorting pointers spares copying the keys and values. Without sorting, the entries keep the
    // dictionary's own order.
    std::vector<const Dictionary::value_type*> entries;
    for (const auto& entry : dictionary) entries.push_back(&entry);
    if (isSorted_) {
      std::ranges::sort(entries, ComesBefore,
                        [](const auto* entry) -> const std::string& { return entry->first; });
    }
    WriteAll('{', entries, '}', [&](const auto* entry) {
      Text += Json(entry->first).Write() + (isIndented_ ? ": " : ":");
      Write(entry->second);
    });
  }

  template <class Items, class F>
  void WriteAll(char open, const Items& items, char close, F&& write) {
    Text += open;
    ++depth_;
    bool isFirst = true;
    for (const auto& item : items) {
      if (!std::exchange(isFirst, false)) Text += ',';
      NewLine();
      write(item);
    }
    --depth_;
    // If isFirst is still true, nothing was written, and an empty container stays [] or {} without
    // a line break. The depth has dropped by now, so the closing bracket lines up with the line
    // that opened it.
    if (!isFirst) NewLine();
    Text += close;
  }

  void NewLine() {
    if (isIndented_) Text.append("\n").append(depth_ * 2, ' ');
  }

  bool isIndented_, isSorted_;
  std::size_t depth_ = 0;
};

// The search goes on behind the inserted text, so a replacement that contains `from` isn't
// replaced again. `from` must not be empty, as it would then be found forever.
std::string ReplaceAll(std::string text, std::string_view from, std::string_view to) {
  for (std::size_t i = 0; (i = text.find(from, i)) != std::string::npos; i += to.size()) {
    text.replace(i, from.size(), to);
  }
  return text;
}

bool IsWordCharacter(char c) {
  // The casts matter where char is signed: isalnum is undefined for negative values. Bytes from
  // 0x80 on count as word characters, which keeps keys with UTF-8 letters in one piece.
  return std::isalnum(static_cast<unsigned char>(c)) || c == '_' || static_cast<unsigned char>(c) >= 0x80;
}

// Only a word with the colon directly behind it becomes a key: {a: 1} turns into {"a": 1}. In
// {"a": 1} a quote follows the word, so it is left alone.
std::string QuoteKeys(std::string_view text) {
  std::string quoted;
  for (std::size_t i = 0; i < text.size();) {
    const std::size_t start = i;
    while (i < text.size() && IsWordCharacter(text[i])) ++i;
    const std::string_view word = text.substr(start, i - start);
    const bool isKey = !word.empty() && i < text.size() && text[i] == ':';
    quoted += isKey ? fmt::format("\"{}\"", word) : std::string(word);
    if (i < text.size()) quoted += text[i++];
  }
  return quoted;
}

}  // namespace

void JSON::Refuse(std::string_view reason, std::string_view json) {
  throw Quorvel::ArgumentError(fmt::format("Invalid JSON: {}, json: '{}'", reason, json), "json");
}

Value JSON::Parse(std::string_view json) {
  const auto first = FirstValue(json);
  if (!first) Refuse("Unexpected EOS", json);
  const auto read = Json::Parse(*first);
  if (!read) Refuse(ReasonOf(read.error()), json);
  return FromJson(*read);
}

std::string JSON::ToStrict(std::string_view json) {
  // Double colons are set aside first, or QuoteKeys would take the word before them for a key. So
  // {k: 'a::b'} ends as {"k": "a:b"}, with a single colon.
  const std::string quoted = QuoteKeys(ReplaceAll(std::string(json), "::", "<colon>"));
  return ReplaceAll(ReplaceAll(quoted, "<colon>", ":"), "'", "\"");
}

std::string JSON::Stringify(const Value& value, bool indent) {
  Writer writer(indent, false);
  writer.Write(value);
  // A member isn't moved by a plain return, so without std::move the whole text would be copied.
  return std::move(writer.Text);
}

std::string JSON::StringifyWithOrder(const Value& value, bool indent) {
  Writer writer(indent, true);
  writer.Write(value);
  return std::move(writer.Text);
}

}  // namespace Kelvora::Data
