// Values that content sets and code only reads, each declared in one place:
//
//   class SirenSettings : public Asset {
//    public:
//     static void Describe(Description& d) { d.Settings<SirenSettings>(); }
//     Setting<float> Loudness{"_loudness", 0.8f};                     // settings.Loudness()
//     Override<float> Pitch{"_overridePitch", "_pitch", 440};         // settings.Pitch.Or(usual.Pitch())
//   };
#pragma once

#include <utility>
#include <vector>

#include "engine/object/field.h"

// Records all settings that are constructed during its lifetime. Description::Settings finds the settings of a class in
// this way, by constructing one object.
class SettingListener {
 public:
  struct Heard {
    const char* name;
    const void* value;
    const FieldType& type;
  };

  SettingListener() : _former(std::exchange(_current, this)) {}
  ~SettingListener() { _current = _former; }
  SettingListener(const SettingListener&) = delete;

  static void Tell(const char* name, const void* value, const FieldType& type) {
    if (_current) _current->heard.push_back({name, value, type});
  }
  std::vector<Heard> heard;

 private:
  static inline thread_local SettingListener* _current = nullptr;
  SettingListener* _former;
};

template <class T>
class Setting {
 public:
  explicit Setting(const char* name, T initial = T()) : _value(std::move(initial)) {
    SettingListener::Tell(name, &_value, FieldTypeOf<T>());
  }

  const T& operator()() const { return _value; }
  operator const T&() const { return _value; }

 private:
  T _value;
};

// Replaces another object's value if its flag is set in the content.
template <class T>
class Override {
 public:
  Override(const char* flag, const char* name, T initial = T()) : _value(std::move(initial)) {
    SettingListener::Tell(flag, &_isSet, FieldTypeOf<bool>());
    SettingListener::Tell(name, &_value, FieldTypeOf<T>());
  }

  const T& Or(const T& usual) const { return _isSet ? _value : usual; }
  const T& Own() const { return _value; }  // whether or not its flag is set

 private:
  bool _isSet = false;
  T _value;
};
