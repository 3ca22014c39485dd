#include "game/profile/services/service_settings.h"

#include <algorithm>

#include "engine/object/describe.h"

REGISTER_TYPE(ServiceSettings)

void ServiceSettings::Describe(Description& d) { d.Settings<ServiceSettings>(); }

bool ServiceSettings::Uses(const std::type_info& implementation) {
  const auto settings = Instance();
  if (!settings) return false;
  const std::vector<std::string>& used = settings->Use();
  return std::find(used.begin(), used.end(), TypeName(implementation)) != used.end();
}
