#include "game/vehicles/car_spawn_data.h"

#include "engine/network/network_view.h"

CarSpawnData CarSpawnData::Of(const NetworkView& view) {
  const Value::Array& packed = view.CreationData();
  CarSpawnData data;
  if (packed.size() < 3) return data;
  if (packed[0].As<bool>()) data.info = packed[2].As<int64_t>();
  data.autoPlay = packed[1].As<bool>();
  if (packed.size() > 3 && packed[3].Is<std::string>()) data.name = packed[3].As<std::string>();
  if (packed.size() > 4 && packed[4].Is<std::string>()) data.nickName = packed[4].As<std::string>();
  return data;
}

Value::Array CarSpawnData::Packed() const {
  Value::Array packed{info.has_value(), autoPlay, info.value_or(0)};
  if (name || nickName) packed.push_back(name ? Value(*name) : Value());
  if (nickName) packed.push_back(*nickName);
  return packed;
}
