// What installed fonts are called: by users, by PostScript, and by the host, whose name is the font's full
// one.
#pragma once

#include <string>

#include "host/api/fonts.h"
#include "plugin/foundation/text/text.h"

// --- for users ---

// Without the style, in UTF-8; empty when the system tells none.
std::string UINameFromPDSysFont(_t_PDSysFont* font);
void UINameFromPDSysFontWithQSText(_t_PDSysFont* font, CQSText& text);
// With the style, in the user's language. The text stays as it was for a font without a name.
void UIFullNameFromPDSysFont(_t_PDSysFont* font, CQSText& text);
// One of the two. The text stays as it was when the system can't be asked about the font.
void UINameCQSTextFromPDSysFont(_t_PDSysFont* font, CQSText& text, bool shortName);

// Calls the procedure for each font that has a name for users, until it answers false. Answers what it said
// last, true when there is no font.
using FontEnumProc = bool (*)(Atom name, const _t_QSTextRec* uiFullName, Atom clientData);
bool FontEnumSysFonts(FontEnumProc procedure, Atom clientData);
// Such a procedure: it stops at the font of the wanted name.
bool FindFont(Atom name, const _t_QSTextRec* uiFullName, Atom wanted);

// Whether the font is a known one, by either of its names, or is installed.
bool CanAuthorWithFont(Atom name);

// --- from the host's name to that of PostScript, and back; a name that no font has is answered as it is ---

Atom EnsurePSNameForFont(Atom name);
Atom EnsurePDSysFontNameForFont(Atom psName);
