// The bytes of a file that a signature covers: all up to an end, but for the gap in which it stands itself.
#pragma once

#include <functional>
#include <optional>

#include "handler/digest.h"
#include "host/api/types.h"

struct SignedBytes {
  i64 gap = 0, afterGap = 0, end = 0;
};

// Hands them on piece by piece. Throws a Refusal when they can't be read.
void readSignedBytes(_t_QSFileRec* file, const SignedBytes& bytes,
                     const std::function<void(const void* piece, size_t size)>& take);
Digest sha256(_t_QSFileRec* file, const SignedBytes& bytes);

// What the dictionary's /ByteRange says. Nothing unless that is a whole revision of the file, and the gap
// holds the dictionary's /Contents and nothing else. Throws a Refusal when that can't be told.
std::optional<SignedBytes> findSignedBytes(_t_PDDoc* document, CosObj signature);
