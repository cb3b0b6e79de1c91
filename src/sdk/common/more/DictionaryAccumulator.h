#pragma once

#include "base/OrderedMap.h"
#include "base/Records.h"
#include "sdk/common/FutureCollector.h"
#include "sdk/common/Log.h"

namespace Kelvora {

template <class Key, class Value>
struct DictionaryAccumulatorError {
  std::optional<Key> WrongKey;
  std::optional<Value> WrongValue;
  std::string Text;
  std::optional<LogLevel> Level;
};

template <class T>
std::string DescribeForLog(const T& value) {
  const Quorvel::Json json = Quorvel::ToJson(value);
  return json.IsText() ? json.Text() : json.Write();
}

// One dictionary out of what many providers know at the moment of asking. Where two give the same key, the
// one that answered last counts. Validators complain, but take nothing out.
//
//   DictionaryAccumulator<std::string, std::string> facts(executor, LogValidationErrors<...>("Facts"));
//   const auto id = facts.AddProvider([] { return Facts{{"country", "DE"}}; });
//   facts.AccumulateFuture().Then([](const Facts& all) { ... });
template <class Key, class Value>
class DictionaryAccumulator {
 public:
  using Dictionary = Quorvel::OrderedMap<Key, Value>;
  using ValidationError = DictionaryAccumulatorError<Key, Value>;
  using ValidationErrors = std::vector<ValidationError>;
  using ValidationHandler = std::function<void(const ValidationErrors&)>;
  using Provider = std::function<std::optional<Dictionary>()>;
  using FutureProvider = std::function<std::optional<Future<Dictionary>>()>;
  using KeyValidator = std::function<std::optional<std::string>(const Key&, const Value&)>;
  using DictionaryValidator = std::function<ValidationErrors(const Dictionary&)>;
  using ProviderId = int;

  explicit DictionaryAccumulator(Executor& executor, ValidationHandler handler = {})
      : executor_(executor), merger_(std::make_shared<Merger>()) {
    merger_->Handler = std::move(handler);
  }

  ProviderId AddProvider(Provider provider) {
    providers_[++lastId_] = std::move(provider);
    return lastId_;
  }
  // These are asked first.
  ProviderId AddFutureProvider(FutureProvider provider) {
    futureProviders_[++lastId_] = std::move(provider);
    return lastId_;
  }
  void RemoveProvider(ProviderId id) {
    providers_.erase(id);
    futureProviders_.erase(id);
  }
  // None takes the key's validator away.
  void SetKeyValidator(const Key& key, KeyValidator validator) {
    merger_->KeyValidators[key] = std::move(validator);
  }
  void AddDictionaryValidator(DictionaryValidator validator) {
    merger_->DictionaryValidators.push_back(std::move(validator));
  }

  // The last result, be it still on its way, unless it is to be made anew.
  Future<Dictionary> AccumulateFuture(bool recompute = true) {
    if (!recompute && last_) return *last_;
    FutureCollector<Dictionary> collector(executor_);
    for (const auto& [id, provider] : std::map(futureProviders_))
      Guarded([&] {
        if (const auto future = provider()) collector.Add(*future);
      });
    for (const auto& [id, provider] : std::map(providers_))
      Guarded([&] {
        if (auto known = provider()) collector.Add(CompletedFuture(executor_, *std::move(known)));
      });
    last_ = collector.Build()
                .Recover([](const Error& failure) -> FutureCollectorValue<Dictionary> {
                  try {
                    std::rethrow_exception(failure);
                  } catch (const FutureCollectorException<Dictionary>& some) {
                    for (const Error& error : some.Value.Exceptions) Log().Error("{}", MessageOf(error));
                    return some.Value;
                  }
                })
                .Then([merger = merger_](const FutureCollectorValue<Dictionary>& all) {
                  return merger->Merge(all.Completed);
                });
    return *last_;
  }
  // Waits for the providers, so not on the main thread while one of them has still to answer there.
  Dictionary Accumulate(bool recompute = true) { return AccumulateFuture(recompute).Get(30'000); }

  const ValidationErrors& LastValidationErrors() const { return merger_->Errors; }

 private:
  static const Logger& Log() {
    static const Logger log("Kelvora.CommonSdk.Collections.DictionaryAccumulator");
    return log;
  }
  template <class F>
  static void Guarded(F ask) {
    try {
      ask();
    } catch (...) {
      Log().Error("Problem executing provider: {}", MessageOf(std::current_exception()));
    }
  }

  // Lives until the last result is there.
  struct Merger {
    std::map<Key, KeyValidator> KeyValidators;
    std::vector<DictionaryValidator> DictionaryValidators;
    ValidationHandler Handler;
    ValidationErrors Errors;

    Dictionary Merge(const std::vector<Dictionary>& dictionaries) {
      Dictionary merged;
      ValidationErrors errors;
      for (const Dictionary& dictionary : dictionaries) {
        for (const auto& [key, value] : dictionary) {
          if (merged.Contains(key))
            Log().Error("Multiple DictionaryAccumulatorProviders returned key `{}`!", DescribeForLog(key));
          Validate(key, value, errors);
          merged[key] = value;
        }
      }
      for (const DictionaryValidator& validator : std::vector(DictionaryValidators)) {
        try {
          std::ranges::move(validator(merged), std::back_inserter(errors));
        } catch (...) {
          Log().Error("Validation failed: {}", MessageOf(std::current_exception()));
        }
      }
      Errors = errors;
      if (Handler) Handler(errors);
      return merged;
    }
    void Validate(const Key& key, const Value& value, ValidationErrors& errors) {
      const auto validator = KeyValidators.find(key);
      if (validator == KeyValidators.end() || !validator->second) return;
      try {
        if (auto text = validator->second(key, value)) errors.push_back({key, value, *std::move(text), {}});
      } catch (...) {
        Log().Error("Validation failed for key '{}', value '{}': {}", DescribeForLog(key),
                    DescribeForLog(value), MessageOf(std::current_exception()));
      }
    }
  };

  Executor& executor_;
  std::map<ProviderId, FutureProvider> futureProviders_;
  std::map<ProviderId, Provider> providers_;
  ProviderId lastId_ = 0;
  std::shared_ptr<Merger> merger_;
  std::optional<Future<Dictionary>> last_;
};

// A handler that logs them, at their own level or at this one.
template <class Key, class Value>
auto LogValidationErrors(const std::string& prefix = "", LogLevel level = LogLevel::Error) {
  return [prefix = prefix.empty() ? "" : prefix + ":",
          level](const std::vector<DictionaryAccumulatorError<Key, Value>>& errors) {
    static const Logger log("Kelvora.CommonSdk.Collections.DictionaryAccumulatorValidationLogger");
    for (const auto& error : errors) {
      if (error.Text.empty()) continue;
      std::string text = prefix + "Validation error";
      if (error.WrongKey) text += " for key '" + DescribeForLog(*error.WrongKey) + "'";
      if (error.WrongValue)
        text += (error.WrongKey ? ", value '" : " for value '") + DescribeForLog(*error.WrongValue) + "'";
      text += ": " + error.Text;
      switch (error.Level.value_or(level)) {
        case LogLevel::Trace:
          log.Trace("{}", text);
          break;
        case LogLevel::Debug:
          log.Debug("{}", text);
          break;
        case LogLevel::Info:
          log.Info("{}", text);
          break;
        case LogLevel::Warn:
          log.Warn("{}", text);
          break;
        case LogLevel::Error:
          log.Error("{}", text);
          break;
        case LogLevel::None:
          break;
      }
    }
  };
}

}  // namespace Kelvora
