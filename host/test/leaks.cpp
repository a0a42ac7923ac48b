// Leaks that the checker sees where there are none: fontconfig keeps its configuration behind pointers that
// it encodes.
extern "C" __attribute__((visibility("default"))) const char* __lsan_default_suppressions();
const char* __lsan_default_suppressions() { return "leak:libfontconfig"; }
