#include "engine/object/component.h"

#include "engine/object/app.h"
#include "engine/object/scene_object.h"
#include "engine/object/world.h"

Transform& Component::GetTransform() const { return _object->GetTransform(); }

void Component::SetEnabled(bool enabled) {
  _enabled = enabled;
  _object->_world.UpdateLive(*this);
}

bool Component::IsActiveAndEnabled() const { return _enabled && _object->_activeInScene; }

void Component::SetRiding(bool rides) {
  if (std::exchange(_rides, rides) != rides) _object->_riders += rides ? 1 : -1;
}

RoutineHandle Component::Start(Routine routine) {
  if (!_object->_activeInScene) {
    GetApp().log.Error("a routine cannot start on an inactive object", _object->Name());
    return {};
  }
  App::Scope scope(GetApp());
  _hasRoutines = true;
  return GetApp().routines.Start(std::move(routine), this, _object->Name());
}

void Component::Stop(const RoutineHandle& routine) { GetApp().routines.Stop(routine); }

void Component::StopAll() {
  if (std::exchange(_hasRoutines, false)) GetApp().routines.StopAll(this);
}

App* Component::EnterApp() const { return App::Exchange(&GetApp()); }

void Component::LeaveApp(App* former) { App::Exchange(former); }

void Component::LogException() const { GetApp().log.Exception(std::current_exception(), _object->Name()); }
