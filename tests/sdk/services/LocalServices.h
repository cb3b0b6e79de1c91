#pragma once

#include <gtest/gtest.h>

#include "base/Base64.h"
#include "base/Log.h"
#include "sdk/common/Services.h"
#include "tests/kit/Complaints.h"
#include "tests/kit/StoppedClock.h"
#include "tests/sdk/Nowhere.h"

namespace Kelvora {

// All runs of a program on one device, and the servers that it asks: `Answer` is given "POST
// /v1/auth/guest/login".
struct LocalServices : testing::Test, Quorvel::StoppedClock {
  LocalServices() : StoppedClock(1'800'000'000'000) {
    Web.Serve("*.local", [this](const Quorvel::WebRequest& request, const Quorvel::WebAddress& address,
                                const auto& reply) {
      const std::string line =
          request.Method + " " + address.Path + (address.Query.empty() ? "" : "?" + address.Query);
      Requests.push_back(line);
      Bodies.push_back(request.Body);
      reply(Answer(line, request));
    });
    Settings.RuntimeEnvironment = RuntimeEnvironment::Staging;
    Settings.AnalyticsGameName = "Garden";
  }
  ~LocalServices() override { std::filesystem::remove_all(Folder); }

  // Runs everything until it is so; retries need some time.
  template <class F>
  bool Until(CommonServices& common, F&& isSo) {
    for (int i = 0; i < 5'000 && !isSo(); ++i) {
      Web.Frame();
      common.Main.Frame();
      if (i > 20) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return isSo();
  }
  template <class T>
  Future<T> Done(CommonServices& common, Future<T> future) {
    EXPECT_TRUE(Until(common, [&] { return future.IsDone(); }));
    return future;
  }
  template <class T>
  void Wait(CommonServices& common, Future<T> future) {
    static_cast<void>(Done(common, std::move(future)));
  }
  static Quorvel::WebAnswer Ok(std::string body, int status = 200) {
    return {.Status = status, .Body = std::move(body)};
  }

  Quorvel::Complaints Heard;
  const std::filesystem::path Folder =
      std::filesystem::temp_directory_path() / fmt::format("accounts-{}", getpid());
  Quorvel::WebInProcess Web{std::make_unique<Nowhere>()};
  DeviceFacts Facts{.Country = "AA", .DataFolder = Folder, .CacheFolder = Folder / "cache"};
  CommonSettings Settings = CommonSettings::Create("G", Facts);
  std::function<Quorvel::WebAnswer(const std::string&, const Quorvel::WebRequest&)> Answer;
  std::vector<std::string> Requests, Bodies;
};

}  // namespace Kelvora
