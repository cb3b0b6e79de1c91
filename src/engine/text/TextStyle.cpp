#include "engine/text/TextStyle.h"

#include "base/Files.h"
#include "base/Log.h"
#include "engine/render/SpriteLibrary.h"

namespace Quorvel {

RECORD(TextOutline, (Color, As("color")), (Width, As("width")), (Picture, As("picture")))
RECORD(TextShadow, (Color, As("color")), (Offset, As("offset")), (Width, As("width")),
       (Softness, As("softness")))
RECORD(TextStyle, (Font, As("font")), (Size, As("size")), (Face, As("face")), (FaceBelow, As("faceBelow")),
       (FacePicture, As("facePicture")), (Weight, As("weight")), (Spacing, As("spacing")),
       (EvenDigits, As("evenDigits")), (Outline, As("outline")), (Shadow, As("shadow")))

StyleBook::StyleBook(Engine& engine) : engine_(engine) {
  plain_ = std::make_shared<TextStyle>(TextStyle{.Name = "plain"});
  Load(engine.Options().Assets / "styles" / "text.json");
  const auto named = styles_.find("plain");
  if (named != styles_.end()) plain_ = named->second;
}

void StyleBook::Load(const std::filesystem::path& file) {
  const auto json = Files::ReadJson(file);
  if (!json) return Log::Error("{}", json.error());
  const JsonRules rules{.UnknownMembersAreProblems = true};
  for (const JsonMember& member : (*json)["styles"].Members()) {
    auto style = std::make_shared<TextStyle>();
    Json own = member.Value;
    if (const Json* like = own.Find("like")) {
      const auto base = styles_.find(like->Text());
      if (base == styles_.end()) {
        Log::Error("{}: \"{}\" is like \"{}\", which does not stand above it", file.string(), member.Key,
                   like->Text());
      } else {
        *style = *base->second;
      }
      own.Remove("like");
    }
    Reading reading(rules);
    FromJson(own, *style, reading);
    for (const std::string& problem : reading.Problems) {
      Log::Error("{}: {}: {}", file.string(), member.Key, problem);
    }
    style->Name = member.Key;
    Add(std::move(style));
  }
  for (const JsonMember& picture : (*json)["pictures"].Members()) {
    pictures_[picture.Key] = picture.Value.Text();
  }
  for (const JsonMember& alias : (*json)["aliases"].Members()) {
    const auto style = styles_.find(alias.Value.Text());
    if (style == styles_.end()) {
      Log::Error("{}: \"{}\" names the missing style \"{}\"", file.string(), alias.Key, alias.Value.Text());
      continue;
    }
    const TextStyleRef found = style->second;
    styles_[alias.Key] = found;
    names_.push_back(alias.Key);
  }
}

const TextStyleRef& StyleBook::Find(const std::string& name, const SceneObject* asker) {
  if (name.empty()) return plain_;
  const auto [place, isNew] = styles_.try_emplace(name, plain_);
  if (isNew) Log::Warning("there is no text style \"{}\"{}", name, asker ? ", at " + asker->Path() : "");
  return place->second;
}

SpriteRef StyleBook::Picture(const std::string& name, int index) const {
  const std::string whole = index == 0 ? name : fmt::format("{} {}", name, index);
  if (const auto given = givenPictures_.find(whole); given != givenPictures_.end() && given->second)
    return given->second;
  const auto known = pictures_.find(whole);
  return engine_.System<SpriteLibrary>().Get(known == pictures_.end() ? "inline/" + whole : known->second);
}

void StyleBook::SetPicture(const std::string& name, SpriteRef picture) {
  givenPictures_[name] = std::move(picture);
}

void StyleBook::Add(TextStyleRef style) {
  if (!styles_.contains(style->Name)) names_.push_back(style->Name);
  styles_[style->Name] = std::move(style);
}

}  // namespace Quorvel
