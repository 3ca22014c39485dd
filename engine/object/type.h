// Access to the description of a type (see describe.h).
#pragma once

#include <string_view>

class TypeInfo;

// The description of a class. Classes outside the calling .cpp need REGISTER_TYPE beside their code.
template <class T>
const TypeInfo& TypeOf();

// Finds a class by the name that content uses. Null if there is no such class.
const TypeInfo* FindType(std::string_view name);
