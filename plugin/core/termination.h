// What later folders keep for the whole run and give up when the plug-in ends. They define these.
#pragma once

// Forgets the table of known fonts. The next question about one builds it anew.
void FontTerm();
