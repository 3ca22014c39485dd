#include "game/profile/cloud_saving.h"

#include "engine/object/app.h"

namespace {
PerApp<std::unique_ptr<CloudSaving>> _instance;
}

CloudSaving& CloudSaving::Instance() {
  if (!*_instance) *_instance = std::make_unique<CloudSaving>();
  return **_instance;
}

void CloudSaving::Use(std::unique_ptr<CloudSaving> saving) { *_instance = std::move(saving); }
