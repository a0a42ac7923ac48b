// The objects that the host offers to scripts everywhere, and how it makes objects of a class.
#pragma once

#include "host/script/object.h"

namespace host::script {

// The global App, Security and Feat.
void makeHostObjects();

// A new object that stands for a Cos document.
ObjectRef newFdfObject(_t_CosDoc* fdf);

using NativeData = std::map<std::string, void*, std::less<>>;
// Complete with its native data and the members that the host and plug-ins hang on objects of the class.
ObjectRef newClassObject(const char* className, NativeData data = {},
                         bool (*isThere)(const _s_JVObjectRec&) = nullptr);

}  // namespace host::script
