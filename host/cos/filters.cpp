#include "host/cos/filters.h"

#include <algorithm>
#include <qpdf/Buffer.hh>
#include <qpdf/Pipeline.hh>
#include <qpdf/Pl_Flate.hh>
#include <qpdf/QPDF.hh>

#include "host/core/work.h"

namespace host::cos {
namespace {

constexpr size_t kMostFilters = 16;
// What one stream may unpack to, since it stands in memory whole. Images seldom reach half of it.
constexpr size_t kLargestDecoded = size_t{1} << 28;
// Bytes in one row of samples, which a predictor keeps in memory.
constexpr i64 kLongestRow = 1 << 26;
// Of a byte that comes out, which somebody will then take apart.
constexpr i64 kUnpacked = 4;

class Collector : public Pipeline {
 public:
  explicit Collector(std::string& out, i64 price = kUnpacked)
      : Pipeline("decoded data", nullptr), out_(out), price_(price) {}
  void write(unsigned char const* data, size_t length) override {
    work.spend(price_ * static_cast<i64>(length));
    if (out_.size() + length > kLargestDecoded) work.refuse();
    out_.append(reinterpret_cast<const char*>(data), length);
  }
  void finish() override {}

 private:
  std::string& out_;
  const i64 price_;
};

const u8* bytesOf(std::string_view text) { return reinterpret_cast<const u8*>(text.data()); }

std::string flate(std::string_view bytes, Pl_Flate::action_e action, unsigned int bufferSize) {
  std::string out;
  Collector collector(out);
  Pl_Flate pipeline("deflate", &collector, action, bufferSize);
  try {
    pipeline.write(bytesOf(bytes), bytes.size());
    pipeline.finish();
  } catch (const std::runtime_error&) {  // what came out before the damage counts
  }
  return out;
}

// The predictor of TIFF adds up samples, one by one, and a byte may hold eight.
i64 priceOf(const Filter& filter) {
  constexpr i32 kTiff = 2, kByte = 8;
  return kUnpacked * (filter.predictor == kTiff ? kByte / std::clamp(filter.bitsPerComponent, 1, kByte) : 1);
}

// One stream of an empty document serves for all decoding.
class Decoder {
 public:
  Decoder() {
    pdf_.emptyPDF();
    pdf_.setSuppressWarnings(true);
    stream_ = pdf_.newStream();
  }

  bool run(const std::string& bytes, const Filter& filter, std::string& out) {
    const auto integer = [](i32 value) { return QPDFObjectHandle::newInteger(value); };
    QPDFObjectHandle parameters =
        QPDFObjectHandle::newDictionary({{"/Predictor", integer(filter.predictor)},
                                         {"/Colors", integer(filter.colors)},
                                         {"/BitsPerComponent", integer(filter.bitsPerComponent)},
                                         {"/Columns", integer(filter.columns)},
                                         {"/EarlyChange", integer(filter.earlyChange)}});
    const bool hasParameters = filter.name == "FlateDecode" || filter.name == "LZWDecode";
    auto data = std::make_shared<Buffer>(const_cast<u8*>(bytesOf(bytes)), bytes.size());
    stream_.replaceStreamData(data, QPDFObjectHandle::newName("/" + filter.name),
                              hasParameters ? parameters : QPDFObjectHandle::newNull());
    Collector collector(out, priceOf(filter));
    bool isAttempted = false;
    try {
      return stream_.pipeStreamData(&collector, &isAttempted, 0, qpdf_dl_specialized, true) && isAttempted;
    } catch (const std::runtime_error&) {
      return false;
    }
  }

 private:
  QPDF pdf_;
  QPDFObjectHandle stream_;
};

bool isGeneral(std::string_view name) {
  constexpr std::string_view kNames[] = {"FlateDecode", "LZWDecode", "ASCIIHexDecode", "ASCII85Decode",
                                         "RunLengthDecode"};
  return std::find(std::begin(kNames), std::end(kNames), name) != std::end(kNames);
}

std::string fullName(std::string_view name) {
  constexpr std::pair<std::string_view, std::string_view> kShort[] = {{"Fl", "FlateDecode"},
                                                                      {"LZW", "LZWDecode"},
                                                                      {"AHx", "ASCIIHexDecode"},
                                                                      {"A85", "ASCII85Decode"},
                                                                      {"RL", "RunLengthDecode"}};
  for (const auto& [brief, full] : kShort) {
    if (name == brief) return std::string(full);
  }
  return std::string(name);
}

std::string decodeOne(const std::string& bytes, const Filter& filter, bool& isDamaged) {
  static Decoder& decoder = *new Decoder;  // outlives qpdf's own statics
  std::string out;
  if (decoder.run(bytes, filter, out)) return out;
  isDamaged = true;
  if (filter.name != "FlateDecode") return out;
  // qpdf drops its last buffer when deflated data is damaged. Inflated byte by byte nothing is lost; packed
  // again it goes through the predictor.
  const std::string rest = flate(bytes, Pl_Flate::a_inflate, 1);
  std::string mended;
  decoder.run(deflate(rest), filter, mended);
  return mended;
}

}  // namespace

std::vector<Filter> filtersOf(ObjectStore& store, Slot dict) {
  std::vector<Slot> names, parameters;
  const auto collect = [&](std::string_view key, std::vector<Slot>& into) {
    const Slot value = store.value(dict, key);
    const Array* array = store[value].as<Array>();
    into = array ? array->items : std::vector<Slot>{value};
  };
  collect("Filter", names);
  collect("DecodeParms", parameters);

  std::vector<Filter> filters;
  for (size_t i = 0; i < std::min(names.size(), kMostFilters); ++i) {
    const NameId* name = store[names[i]].as<NameId>();
    if (!name) break;
    Filter& filter = filters.emplace_back();
    filter.name = fullName(store.names().text(*name));
    const Slot from = i < parameters.size() ? parameters[i] : 0;
    filter.predictor = store.integer(from, "Predictor").value_or(filter.predictor);
    filter.colors = store.integer(from, "Colors").value_or(filter.colors);
    filter.bitsPerComponent = store.integer(from, "BitsPerComponent").value_or(filter.bitsPerComponent);
    filter.columns = store.integer(from, "Columns").value_or(filter.columns);
    filter.earlyChange = store.integer(from, "EarlyChange").value_or(filter.earlyChange);
    if (const NameId* crypt = store[store.value(from, "Name")].as<NameId>())
      filter.cryptFilter = store.names().text(*crypt);
  }
  return filters;
}

std::string decode(std::string bytes, const std::vector<Filter>& filters) {
  return decodeAndJudge(std::move(bytes), filters).bytes;
}

Decoded decodeAndJudge(std::string bytes, const std::vector<Filter>& filters) {
  // Of so many filters there may be more, which weren't read.
  Decoded decoded{std::move(bytes), filters.size() >= kMostFilters};
  for (const Filter& filter : filters) {
    if (filter.name == "Crypt") continue;  // the cipher has seen to it
    decoded.hasFiltersLeft = !isGeneral(filter.name);
    if (decoded.hasFiltersLeft) break;
    const double row = 1.0 * filter.colors * filter.bitsPerComponent * filter.columns / 8;
    if (filter.predictor > 1 && !(row >= 0 && row <= kLongestRow)) return {"", true};
    decoded.bytes = decodeOne(decoded.bytes, filter, decoded.isDamaged);
  }
  return decoded;
}

std::string deflate(std::string_view bytes) {
  return flate(bytes, Pl_Flate::a_deflate, Pl_Flate::def_bufsize);
}

}  // namespace host::cos
