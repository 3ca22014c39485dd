#include "engine/navigation/navigation_obstacle.h"

#include "engine/navigation/navigation.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"

REGISTER_TYPE(NavigationObstacle)

void NavigationObstacle::Describe(Description& d) {
  d.Field("centre", &NavigationObstacle::_centre).Field("size", &NavigationObstacle::_size);
}

void NavigationObstacle::OnEnable() { GetApp().Part<Navigation>().SetShut(*this, true); }
void NavigationObstacle::OnDisable() { GetApp().Part<Navigation>().SetShut(*this, false); }
