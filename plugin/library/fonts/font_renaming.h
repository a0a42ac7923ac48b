// An embedded font that may not be used for editing gets out of the way of new text: it is renamed, in the
// store and in every default appearance, with a prefix like the tag of a subset: "KQZBAX-".
#pragma once

#include <optional>
#include <string>

#include "host/api/cos.h"

// Renames the font of this name in the form's store if need be, and makes a new one under the old name.
// Without `force` only where the installed font of that name clashes with it. Whether it was renamed;
// `newName` may be null.
bool MakeDocSafeForFont(_t_CosDoc* document, Atom fontName, Atom* newName, bool force);

// --- names ---

// A new one each time.
std::string GetRenamePrefix();
// The prefix, or the tag of a subset, that a name begins with.
std::optional<std::string> FontWasRenamed(Atom name);
Atom PrependStr(Atom name, const std::string& prefix);
// kNoAtom when it doesn't begin so.
Atom RemovePrefix(Atom name, const std::string& prefix);

// Nothing unless the entry is such a name.
void RenameKey(CosObj dict, Atom key, const std::string& prefix);
void RemovePrefixFromKey(CosObj dict, Atom key, const std::string& prefix);
// /Name, /BaseFont and /FontName. False, and no change, for a composite font or one without a descriptor.
bool RenameFont(const std::string& prefix, CosObj font);
bool RemoveRenamePrefixFromFont(const std::string& prefix, CosObj font);

// --- default appearances ---

// A new direct string. The null object when this one chooses another font, or can't be read.
CosObj RenameFontInDefaultAppearance(const std::string& prefix, Atom fontName, CosObj defaultAppearance);
// It gets a /DA of its own, also for one that it inherited. False for what is neither widget nor free text.
bool FixupDAForAnnot(const std::string& prefix, Atom fontName, CosObj annotation);
// One that is broken is passed over.
void FixupDAForAnnotsInDoc(_t_CosDoc* document, const std::string& prefix, Atom fontName);

// As PICosObjInheritedValue. Both dictionaries become the one that has the value; without one the topmost
// ancestor, or for `foundIn` the form.
CosObj PICosObjInheritedValueEx(CosObj* dict, Atom key, bool useFormDefault, CosObj* foundIn);
