// Locator for an outside service with the interface T: the device's own one, made by T::OfDevice, unless a test or
// another device has replaced it.
//
//   class GameServicesFacade : public Service<IGameServicesFacade> {};
//   GameServicesFacade::Instance().UpdateHighScore(12);
#pragma once

#include <functional>
#include <memory>

#include "engine/object/app.h"
#include "engine/object/event.h"

template <class T>
class Service {
 public:
  static T& Instance() {
    if (!*_instance) *_instance = T::OfDevice();
    return **_instance;
  }
  static void Use(std::unique_ptr<T> service) { *_instance = std::move(service); }

 private:
  static inline PerApp<std::unique_ptr<T>> _instance;
};

// Delivers a service's answer in the next frame, and only if the service still exists.
template <class T>
void AnswerLater(T* service, std::function<void()> answer) {
  App::Current().Post([call = Callback<>(service, std::move(answer))] { call(); });
}
