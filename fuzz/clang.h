// Clang can't read this header of qpdf's as C++20, and nothing here needs more than the name.
#define JSON_HH
class JSON;
