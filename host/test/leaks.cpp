// Leaks that the checker sees where there are none: fontconfig keeps its configuration behind pointers that
// it encodes.
extern "C" __attribute__((visibility("default"))) const char* __lsan_default_suppressions();
const char* __lsan_default_suppressions() { return "leak:libfontconfig"; }

// Nor need anybody hear of them: tests read what the program prints.
extern "C" __attribute__((visibility("default"))) const char* __lsan_default_options();
const char* __lsan_default_options() { return "print_suppressions=0"; }
