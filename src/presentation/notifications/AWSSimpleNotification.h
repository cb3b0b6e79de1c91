#pragma once

#include "core/services/Service.h"
#include "engine/scene/Component.h"

namespace Quorvel {

// The device's way to receive messages from the game's servers. Desktops have none.
class IPushMessages {
 public:
  enum class InitState { Unknown, Ready, NotReady };
  virtual ~IPushMessages() = default;
  virtual InitState State() const = 0;
  // Asks the player. Calls back once, on the main thread, whatever he answered. The game asks when he has his
  // daily gift, and again only when he switches messages on.
  virtual void RequestPermission(std::function<void()> onEnd) = 0;
};

// Tells the servers how to reach this device, once the player wants their messages.
class AWSSimpleNotification : public Component {
  COMPONENT_BODY(AWSSimpleNotification)
 public:
  // What the settings popup does when messages are switched on and off.
  void Register();
  void UnRegister() {}  // the servers hear nothing of it, and their messages go on
  // At the start of the game, and never in a level: the question of the system would interrupt it.
  void RegisterService();

 protected:
  void OnStart() override;

 private:
  Routine RegisterAtStart();
  Routine SendToken();  // which may come later than the player's answer, and change from day to day
  static void CreatePlatformEndpoint(const std::string& token);

  bool isRegistering_ = false;
};

}  // namespace Quorvel
