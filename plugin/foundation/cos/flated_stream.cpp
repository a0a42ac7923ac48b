#include "plugin/foundation/cos/flated_stream.h"

#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"

namespace {
constexpr size_t kLongestUncompressed = 256;
}

CosObj createFlatedCosStream(_t_CosDoc* doc, _t_QSStmRec* data, i32 length) {
  const CCosDoc in(doc);
  const CCosArray filters = in.newArray(1);
  filters.put(0, in.newName(FlateDecode_K));
  const CCosDict attributes = in.newDict(1);
  attributes.put(Filter_K, filters);
  return hostCos_NewStream(doc, 1, data, 0, 1, attributes, {}, length);
}

CosObj createCosStreamOfBytes(_t_CosDoc* doc, std::string_view bytes) {
  const CQSStm data(bytes);
  if (bytes.size() > kLongestUncompressed) return createFlatedCosStream(doc, data, -1);
  return CCosDoc(doc).newStream(data);
}
