// Pictures that stand in both of two documents, wherever that is.
#pragma once

#include <vector>

#include "host/api/pdmodel.h"

struct CVeraneCompareImage {
  // Of the same size to the nearest point, and drawn alike in more than four fifths of their pixels.
  bool IsSimilar(const CVeraneCompareImage& other) const;

  _t_PDDoc* document = nullptr;
  i32 page = 0;
  _t_QSFixedRect box;
};

struct CVeraneCompareImagePair {
  CVeraneCompareImage a, b;
};

// In the order of pages and contents.
std::vector<CVeraneCompareImage> EnumPDDocImage(_t_PDDoc* document);
// Each picture of the first document with the first similar one of the second that is still free.
std::vector<CVeraneCompareImagePair> MatchUpImages(_t_PDDoc* a, _t_PDDoc* b);
