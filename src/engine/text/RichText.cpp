/*
 * Splits a text with tags into runs of one look each. Parser walks from one < to the next: ReadTag
 * takes the inside apart, Apply or Close changes look_, and AddText puts the letters between into
 * runs. What is no valid tag stays in the text as written. The functions at the end serve the
 * other direction: they change a plain text so that the parser shows its tags as letters.
 */
#include "engine/text/RichText.h"

#include "base/Contains.h"
#include "base/Text.h"
#include "base/Utf8.h"
#include "engine/text/Directions.h"

namespace Quorvel {
namespace {

// Counted from the < and including the >. It bounds the search, so a lone < in a long text doesn't
// look through all of it.
constexpr std::size_t MaxTagLength = 200;
constexpr std::string_view WordJoiner = "\xe2\x81\xa0";

std::string Lower(std::string_view text) {
  std::string lower(text);
  for (char& c : lower) {
    if (c >= 'A' && c <= 'Z') c = static_cast<char>(c + 32);
  }
  return lower;
}

// name=value, with further parts that only pictures have (index=0).
struct Tag {
  std::string Name, Value;
  std::string Rest;
  bool Closes = false;
};

std::string_view Trim(std::string_view text) {
  while (text.starts_with(' ')) text.remove_prefix(1);
  while (text.ends_with(' ')) text.remove_suffix(1);
  return text;
}

std::optional<Tag> ReadTag(std::string_view inside) {
  Tag tag;
  if (inside.starts_with(' ')) return std::nullopt;  // "a < b"
  if (inside.starts_with('/')) {
    tag.Closes = true;
    inside.remove_prefix(1);
  }
  const std::size_t equals = inside.find('=');
  tag.Name = Lower(Trim(inside.substr(0, equals)));
  if (equals == std::string_view::npos) return tag;
  if (tag.Closes) return std::nullopt;
  std::string_view value = Trim(inside.substr(equals + 1));
  // Only a quoted value can have a Rest: sprite="icons" index=2 gives the value icons and the rest
  // index=2.
  if (value.starts_with('"')) {
    const std::size_t end = value.find('"', 1);
    if (end == std::string_view::npos) return std::nullopt;
    tag.Value = value.substr(1, end - 1);
    tag.Rest = Trim(value.substr(end + 1));
  } else {
    tag.Value = value;
  }
  return tag;
}

std::optional<float> ReadNumber(std::string_view text) {
  if (text.starts_with('+')) text.remove_prefix(1);
  const std::optional<float> value = ToNumber<float>(text);
  if (!value || !std::isfinite(*value)) return std::nullopt;
  // The limits also keep the cast to int in AddSprite within range.
  return std::clamp(*value, -100000.0f, 100000.0f);
}

// "80%" and "1.2em" are multiples, "40" and "40px" are units.
std::optional<TextLength> ReadLength(std::string_view text) {
  float factor = 0;
  if (text.ends_with('%')) {
    text.remove_suffix(1);
    factor = 0.01f;
  } else if (text.ends_with("em")) {
    text.remove_suffix(2);
    factor = 1;
  } else if (text.ends_with("px")) {
    text.remove_suffix(2);
  }
  const auto number = ReadNumber(text);
  if (!number) return std::nullopt;
  // A factor of 0 marks plain units: 80% becomes {0.8, 0} and 40px becomes {0, 40}.
  return factor > 0 ? TextLength{*number * factor, 0} : TextLength{0, *number};
}

std::optional<Color> ReadColor(const std::string& text) {
  if (text.starts_with('#') && (text.size() == 4 || text.size() == 5)) {  // #rgb and #rgba
    std::string full = "#";
    for (const char digit : text.substr(1)) full += {digit, digit};
    return Color::From(full);
  }
  return Color::From(text);
}

class Parser {
 public:
  std::vector<TextRun> Runs;

  void Read(std::string_view text) {
    std::size_t from = 0;
    while (from < text.size()) {
      const std::size_t open = text.find('<', from);
      AddText(text.substr(from, open - from));
      if (open == std::string_view::npos) return;
      const std::size_t close = text.substr(0, open + MaxTagLength).find('>', open);
      const auto tag =
          close == std::string_view::npos ? std::nullopt : ReadTag(text.substr(open + 1, close - open - 1));
      if (tag && (tag->Closes ? Close(tag->Name) : Apply(*tag))) {
        from = close + 1;
      } else {
        // Only the < itself is taken as text and reading goes on right behind it, so a proper tag
        // after a stray < is still found.
        AddText("<");
        from = open + 1;
      }
    }
  }

 private:
  void AddText(std::string_view text) {
    if (text.empty()) return;
    // A new run begins only with the first letters in a new look or after a sprite, so tags around
    // nothing leave no empty run.
    if (Runs.empty() || !Runs.back().Sprite.empty() || !(Runs.back().Look == look_)) {
      Runs.push_back({.Look = look_});
    }
    Runs.back().Text += text;
  }

  bool Apply(const Tag& tag) {
    // Works on a copy, so a tag that is refused halfway leaves look_ as it was.
    TextLook next = look_;
    std::string_view name = tag.Name;
    if (name != "sprite" && !tag.Rest.empty()) return false;
    if (name == "br") {
      if (!tag.Value.empty()) return false;
      AddText("\n");
      return true;
    }
    if (name == "sprite") return AddSprite(tag);
    if (name == "b" || name == "i" || name == "u") {
      if (!tag.Value.empty()) return false;
      (name == "b" ? next.Bold : name == "i" ? next.Italic : next.Underlined) = true;
    } else if (name == "size") {
      const auto size = ReadLength(tag.Value);
      if (!size) return false;
      next.Size = *size;
      // A sign makes plain units relative: +10 becomes {1, 10}, the full size plus 10 units, while
      // 10 alone is {0, 10}.
      if ((tag.Value.starts_with('+') || tag.Value.starts_with('-')) && size->Factor == 0)
        next.Size.Factor = 1;
    } else if (name == "color") {
      next.Fill = ReadColor(tag.Value);
      if (!next.Fill) return false;
    } else if (name == "alpha") {
      // The value #80 is read as #ffffff80, and only the alpha of that is kept; without a colour
      // so far it goes onto the default one.
      const auto alpha = tag.Value.size() == 3 ? Color::From("#ffffff" + tag.Value.substr(1)) : std::nullopt;
      if (!alpha) return false;
      next.Fill = next.Fill.value_or(Color()).WithAlpha(alpha->A);
    } else if (name == "material" || name == "style") {
      if (tag.Value.empty()) return false;
      next.Style = tag.Value;
      // Both spellings are remembered under one name, so either can close the other.
      name = "material";
    } else if (name == "font") {
      if (tag.Value.empty()) return false;
      next.Font = tag.Value;
    } else if (name == "voffset") {
      const auto rise = ReadLength(tag.Value);
      if (!rise) return false;
      next.Rise = *rise;
    } else if (name == "align") {
      const auto align = EnumFrom<TextAlign>(tag.Value, true);
      if (!align) return false;
      next.Align = *align;
    } else {
      return false;
    }
    // Deeper tags still change the look, but aren't remembered for a closing tag.
    if (open_.size() < MaxDepth) open_.emplace_back(name, look_);
    look_ = std::move(next);
    return true;
  }

  bool AddSprite(const Tag& tag) {
    if (tag.Value.empty()) return false;
    int index = 0;
    if (!tag.Rest.empty()) {
      if (!Lower(tag.Rest).starts_with("index=")) return false;
      const auto number = ReadNumber(std::string_view(tag.Rest).substr(6));
      if (!number || *number < 0) return false;
      index = static_cast<int>(*number);
    }
    Runs.push_back({.Look = look_, .Sprite = tag.Value, .SpriteIndex = index});
    return true;
  }

  // Gives back what the innermost tag of that name changed; others that opened after it stay. A closing tag
  // that closes nothing vanishes.
  bool Close(std::string_view name) {
    static constexpr std::string_view names[] = {"b",    "i",       "u",     "size",     "color", "alpha",
                                                 "font", "voffset", "align", "material", "style", "sprite"};
    // An unknown name is refused and so shown as text, unlike a known one that closes nothing.
    if (!Contains(names, name)) return false;
    if (name == "style") name = "material";
    const auto found =
        std::find_if(open_.rbegin(), open_.rend(), [&](const auto& open) { return open.first == name; });
    if (found == open_.rend()) return true;
    const TextLook before = found->second;
    const auto restore = [&](TextLook& look) {
      if (name == "b") look.Bold = before.Bold;
      if (name == "i") look.Italic = before.Italic;
      if (name == "u") look.Underlined = before.Underlined;
      if (name == "size") look.Size = before.Size;
      if (name == "color" || name == "alpha") look.Fill = before.Fill;
      if (name == "material") look.Style = before.Style;
      if (name == "font") look.Font = before.Font;
      if (name == "voffset") look.Rise = before.Rise;
      if (name == "align") look.Align = before.Align;
    };
    // Tags opened later remembered the look that ends here. If alpha opened inside color and color
    // closes first, alpha must not bring that colour back when it closes.
    for (auto later = open_.rbegin(); later != found; ++later) restore(later->second);
    restore(look_);
    open_.erase(std::next(found).base());
    return true;
  }

  static constexpr std::size_t MaxDepth = 64;
  TextLook look_;
  std::vector<std::pair<std::string, TextLook>> open_;  // the tag, and the look before it
};

// U+2068 and U+2069 around a text that has none of their kind.
std::string KeptToItself(std::string_view text) {
  std::string kept = "\xe2\x81\xa8";
  for (std::size_t at = 0; at < text.size();) {
    const std::size_t begin = at;
    const char32_t character = Utf8::Next(text, at);
    // Leaves out U+2066 to U+2069, since an end mark within the text would close the isolation too
    // early.
    if (character < 0x2066 || character > 0x2069) kept += text.substr(begin, at - begin);
  }
  return kept + "\xe2\x81\xa9";
}

}  // namespace

std::vector<TextRun> ParseTags(std::string_view text) {
  Parser parser;
  parser.Read(text);
  return std::move(parser.Runs);
}

// ReadTag takes the joiner into the name, so Apply refuses it and the letters are shown. A slash
// no longer comes first either, which stops closing tags too.
std::string PartWithoutTags(std::string_view text) {
  std::string plain;
  for (const char c : text) {
    plain += c;
    if (c == '<') plain += WordJoiner;  // without width; no tag begins with it
  }
  return plain;
}

std::string WithoutTags(std::string_view text) {
  std::string plain = PartWithoutTags(text);
  // Isolation keeps the direction of an inserted text from reordering what stands around it; a
  // text without such letters gets no marks.
  if (HasTurnedLetters(plain)) plain = KeptToItself(plain);
  return plain;
}

ENUM(TextAlign, Left, Center, Right)

}  // namespace Quorvel
