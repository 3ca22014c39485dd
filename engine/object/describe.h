// Reflection: each class describes, once and beside its code, the fields that content may set, the operations that can
// be called by name, and the order of its calls:
//
//   void HoverSkirt::Describe(Description& d) {          // a static member, so it sees private fields
//     Gear::Describe(d);                                 // where a base describes itself, its description comes first
//     FIELDS(d, HoverSkirt, _hoverTime, _height);
//     d.Operation("OnDisabled", &HoverSkirt::OnDisabled);
//   }
//   REGISTER_TYPE(HoverSkirt)
//
// A record is any struct with such a Describe; it needs no REGISTER_TYPE.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "engine/object/asset.h"
#include "engine/object/component.h"
#include "engine/object/field.h"
#include "engine/object/for_each.h"
#include "engine/object/operation.h"
#include "engine/object/setting.h"
#include "engine/object/type.h"
#include "engine/object/value.h"

// Lower orders come first; equal ones go by creation.
struct CallOrders {
  int create = 0;  // creation, enable and start calls
  int frame = 0;   // step and frame calls
  int late = 0;    // late-frame calls
};

class Description {
 public:
  template <class C, class M>
  Description& Field(const char* name, M C::*member) {
    AddField(name, PlaceOf(member), FieldTypeOf<M>());
    _ofRecord |= !std::is_base_of_v<Component, C> && !std::is_base_of_v<Asset, C>;
    return *this;
  }
  // Adds all members that are a Setting or an Override (see setting.h).
  template <class C>
  Description& Settings();
  template <class C, class R, class... A>
  Description& Operation(const char* name, R (C::*operation)(A...)) {
    return AddOperation(OperationInfo(name, operation));
  }
  // An operation that other peers may call too (NetworkView::Call).
  template <class F>
  Description& RemoteCall(const char* name, F operation) {
    Operation(name, operation);
    _operations.back().isRemote = true;
    return *this;
  }
  Description& Order(CallOrders orders) {
    _orders = orders;
    return *this;
  }
  // Its step, frame and late-frame calls change only what is seen or heard: an unattended App skips them.
  Description& ForShow() {
    _isForShow = true;
    return *this;
  }

  const FieldInfo* FindField(std::string_view name) const;
  const OperationInfo* FindOperation(std::string_view name) const;
  const std::vector<OperationInfo>& Operations() const { return _operations; }
  const std::vector<FieldInfo>& Fields() const { return _fields; }  // in the order of declaration
  const CallOrders& Orders() const { return _orders; }
  bool IsForShow() const { return _isForShow; }
  bool HasFieldsOfRecords() const { return _ofRecord; }

 private:
  void AddField(const char* name, ptrdiff_t place, const FieldType& type);
  Description& AddOperation(OperationInfo operation);

  // The member's offset from the pointer that FieldInfo gets: to the Component, the Asset or the record.
  template <class C, class M>
  static ptrdiff_t PlaceOf(M C::*member) {
    alignas(C) char room[sizeof(C)];  // no object is constructed, as only the layout matters
    auto* object = reinterpret_cast<C*>(room);
    return reinterpret_cast<char*>(&(object->*member)) - reinterpret_cast<char*>(BaseOf(object));
  }
  template <class C>
  static auto BaseOf(C* object) {
    if constexpr (std::is_base_of_v<Component, C>) {
      return static_cast<Component*>(object);
    } else if constexpr (std::is_base_of_v<Asset, C>) {
      return static_cast<Asset*>(object);
    } else {
      return object;
    }
  }

  std::vector<FieldInfo> _fields;
  std::vector<OperationInfo> _operations;
  CallOrders _orders;
  bool _ofRecord = false;
  bool _isForShow = false;
};

// The calls of Component that a class may override, as bits.
enum class Call : uint32_t {
  Create = 1,
  Enable = 2,
  Start = 4,
  Step = 8,
  Frame = 16,
  LateFrame = 32,
  Disable = 64,
  Destroy = 128,
  Pause = 256,
  Quit = 512,
  ChildrenChanged = 1024,
  Moved = 2048,
  ContactBegin = 4096,
  ContactEnd = 8192,
  TriggerBegin = 16384,
  TriggerStay = 32768,
  TriggerEnd = 65536
};

// A class that content can name: a component or a data asset. Constant, and shared by all Apps.
class TypeInfo {
 public:
  std::string name;
  Description description;
  uint32_t calls = 0;                                       // which calls it overrides
  std::unique_ptr<Component> (*makeComponent)() = nullptr;  // null for assets
  std::unique_ptr<Asset> (*makeAsset)() = nullptr;          // null for components

  bool Overrides(Call call) const { return calls & static_cast<uint32_t>(call); }
};

// Calls the operation on every component of the object that has it, active or not, and returns how many were called.
// Unknown names are ignored. Wrong arguments are logged, and that component is skipped. With `info`, which comes with a
// network message, only operations described as RemoteCall can be called.
int CallByName(SceneObject& object, std::string_view name, std::span<const Value> arguments,
               const NetworkMessageInfo* info = nullptr);

std::string TypeName(const std::type_info& type);  // as content writes it
void Check(const TypeInfo& type);                  // aborts if the description cannot work
void RegisterType(const char* name, const TypeInfo& (*type)());

#define REGISTER_TYPE(T)                                                            \
  template const TypeInfo& TypeOf<T>();                                             \
  namespace {                                                                       \
  [[maybe_unused]] const bool registered##T = (RegisterType(#T, &TypeOf<T>), true); \
  }

// ---- Implementation of the templates above

template <class C>
Description& Description::Settings() {
  SettingListener listener;
  const auto object = std::make_unique<C>();
  const char* start = reinterpret_cast<const char*>(object.get());
  const char* base = reinterpret_cast<const char*>(BaseOf(object.get()));
  for (auto& [name, value, type] : listener.heard) {
    const char* place = static_cast<const char*>(value);
    if (place >= start && place < start + sizeof(C)) AddField(name, place - base, type);  // in this object
  }
  return *this;
}

template <class T>
concept Described = requires(Description& d) {
  T::Describe(d);
};

template <class T>
const Description& DescriptionOf() {
  static const Description description = [] {
    Description d;
    if constexpr (Described<T>) T::Describe(d);
    return d;
  }();
  return description;
}

// T, or a base of it, overrides a function if &T::OnX is not a member of Component.
#define OVERRIDE_BIT(Name, ...)                                                                    \
  (requires { requires std::is_same_v<decltype(&T::On##Name), void (Component::*)(__VA_ARGS__)>; } \
       ? 0u                                                                                        \
       : static_cast<uint32_t>(Call::Name))

template <class T>
constexpr uint32_t OverriddenCalls() {
  return OVERRIDE_BIT(Create) | OVERRIDE_BIT(Enable) | OVERRIDE_BIT(Start) | OVERRIDE_BIT(Step) | OVERRIDE_BIT(Frame) |
         OVERRIDE_BIT(LateFrame) | OVERRIDE_BIT(Disable) | OVERRIDE_BIT(Destroy) | OVERRIDE_BIT(Pause, bool) |
         OVERRIDE_BIT(Quit) | OVERRIDE_BIT(ChildrenChanged) | OVERRIDE_BIT(Moved) |
         OVERRIDE_BIT(ContactBegin, const Contact&) | OVERRIDE_BIT(ContactEnd, Collider&) |
         OVERRIDE_BIT(TriggerBegin, Collider&) | OVERRIDE_BIT(TriggerStay, Collider&) |
         OVERRIDE_BIT(TriggerEnd, Collider&);
}
#undef OVERRIDE_BIT

template <class T>
const TypeInfo& TypeOf() {
  static const TypeInfo type = [] {
    TypeInfo info;
    info.name = TypeName(typeid(T));
    if constexpr (Described<T>) T::Describe(info.description);
    if constexpr (std::is_base_of_v<Component, T>) {
      info.calls = OverriddenCalls<T>();
      if constexpr (!std::is_abstract_v<T>) {
        info.makeComponent = []() -> std::unique_ptr<Component> { return std::make_unique<T>(); };
      }
    } else if constexpr (!std::is_abstract_v<T>) {
      info.makeAsset = []() -> std::unique_ptr<Asset> { return std::make_unique<T>(); };
    }
    Check(info);
    return info;
  }();
  return type;
}

// Describes fields under their own names. Description::Field takes another name.
#define FIELDS(d, T, ...)                 \
  do {                                    \
    using Self = T;                       \
    Description& into = d;                \
    FOR_EACH(DESCRIBE_FIELD, __VA_ARGS__) \
  } while (false)
#define DESCRIBE_FIELD(field) into.Field(#field, &Self::field);
