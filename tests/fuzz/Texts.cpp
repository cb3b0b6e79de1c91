#include <cstring>

#include "base/Random.h"
#include "base/Utf8.h"
#include "core/CronExpression.h"
#include "core/extension/DateTimeExtension.h"
#include "core/extension/EnumUtil.h"
#include "core/extension/Extensions.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "model/cards/ValueCardData.h"
#include "tests/fuzz/Fuzz.h"

using namespace Quorvel;
using namespace Quorvel::Fuzz;
using namespace std::chrono;

namespace {

struct Translations : ILocalization {
  std::string Text;
  std::string Translate(std::string_view) const override { return Text; }
  std::string TranslatePlural(std::string_view, int n) const override {
    return Extension::FormatWith(Text, n);
  }
  Service<ILocalization> Provided{*this};
};

}  // namespace

FUZZ(cron, IsJson::No) {
  const auto cron = CronExpression::Parse(text);
  if (!cron) return;
  Random random(SeedOf(text));
  for (int i = 0; i < 4; ++i) {
    const DateTime moment =
        FromTicks(static_cast<std::int64_t>(random.NextDouble() * static_cast<double>(MaxTicks)));
    const auto next = cron->GetNextOccurrence(moment);
    Check(!next || *next > moment, "the next occurrence is not behind the moment");
  }
  const DateTime now = DateTime(milliseconds(1'700'000'000'000 + random.Next(2'000'000'000) * 16ll));
  const auto last = Extension::GetPreviousOccurrence(*cron, now);
  Check(!last || *last < now, "the previous occurrence is not before the moment");
  Extension::GetPreviousOccurrence(*cron, Extension::FromAnalyticsDateString("2026-12-31 23:00:00"));
}

FUZZ(extension, IsJson::No) {
  using namespace Extension;
  const std::size_t line = std::min(text.find('\n'), text.size());
  const std::string_view a = text.substr(0, line), b = text.substr(std::min(line + 1, text.size()));
  std::int64_t number = 0;
  if (!b.empty()) std::memcpy(&number, b.data(), std::min<std::size_t>(8, b.size()));
  const int small = static_cast<int>(number);
  Truncate(a, small);
  ToCamelCase(a), ToTitleCase(a), ToProperCase(a), SplitCamelCase(a), SplitPascalCase(a);
  Allow([&] { ToUpperAt(a, small); });
  Contains(a, b, true);
  IndexOfNth(a, 'a', small);
  if (!b.empty()) ReplaceAll(a, b, "xy"), ReplaceLastOccurrence(a, b, "xy"), RemoveLastOccurance(a, b);
  RemoveExtension(a), NormalizePath(a), RemoveEmojis(a), RemoveLineBreaks(a);
  for (const std::string& name : {ToValidFileName(a), ToDownloadFileName(a)}) {
    Check(!name.starts_with('/') && ("/" + name + "/").find("/../") == std::string::npos,
          "leaves its folder");
  }
  Allow([&] { HexToUTF32(a); });
  Allow([&] { Extension::ParseEnum<Suit>(a); });
  Allow([&] {
    const DateTime date = FromAnalyticsDateString(a);
    Check(FromAnalyticsDateString(ToAnalyticsDateString(date)) == date, "a date reads differently");
  });
  Allow([&] { ToDateTime(number, true); });
  if (const auto date = ToValidDateTime(number, true)) {
    ToAnalyticsDateString(*date);
    AsRemainingTimeString(*date);
    IsReadyToUpdateWorldTimeSince(*date, UtcNow());
    GetRemainingTimeDifference(*date);
  }
  Translations translations;
  translations.Text = a;
  AsRemainingTimeString(TimeSpan(number));
  AsRemainingTimeString(TimeSpan(number), {true, true, true});
  AsWorldTimeString(TimeSpan(number));
  Allow([&] { AsTimeAgo(number); });
  AsFormattedNumber(small);
  AsTextWithHighlights(a);
  AsGoldString(small);
  RoundToFinalAmount(small), RoundToFinalAmount(static_cast<float>(number));
  Color::From(a);
  Utf8::Length(a);
}
