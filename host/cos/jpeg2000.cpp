#include "host/cos/jpeg2000.h"

#include <openjpeg.h>

#include <algorithm>
#include <memory>
#include <qpdf/QPDFCryptoProvider.hh>
#include <set>
#include <span>

#include "host/core/work.h"

namespace host::cos {
namespace {

// No reader gives up below that, and what is decoded takes four bytes for each.
constexpr u64 kMostSamples = u64{3} << 27;
// Beside the time that it takes. Photos that are compressed strongly bring hardly more with them.
constexpr i64 kSample = 1;
// The decoder keeps so many bytes for each block of samples, and a block can be tiny.
constexpr i64 kBlock = 256;

struct Source {
  std::string_view bytes;
  size_t place = 0;
};

constexpr auto kEnd = static_cast<OPJ_SIZE_T>(-1);

OPJ_SIZE_T read(void* buffer, OPJ_SIZE_T size, void* data) {
  Source& source = *static_cast<Source*>(data);
  const size_t count = source.bytes.copy(static_cast<char*>(buffer), size, source.place);
  source.place += count;
  return count > 0 ? count : kEnd;
}

OPJ_OFF_T skip(OPJ_OFF_T size, void* data) {
  Source& source = *static_cast<Source*>(data);
  const auto left = static_cast<OPJ_OFF_T>(source.bytes.size() - source.place);
  const OPJ_OFF_T step = std::clamp(size, -static_cast<OPJ_OFF_T>(source.place), left);
  source.place += static_cast<size_t>(step);
  return step == 0 ? -1 : step;
}

OPJ_BOOL seek(OPJ_OFF_T place, void* data) {
  Source& source = *static_cast<Source*>(data);
  if (place < 0 || static_cast<size_t>(place) > source.bytes.size()) return OPJ_FALSE;
  source.place = static_cast<size_t>(place);
  return OPJ_TRUE;
}

template <auto kRelease>
struct Release {
  void operator()(auto* held) const { kRelease(held); }
};

struct Coding {
  explicit Coding(opj_codec_t* codec) : info(opj_get_cstr_info(codec)) {}
  ~Coding() {
    if (info) opj_destroy_cstr_info(&info);
  }
  Coding(const Coding&) = delete;

  // How many samples of a part are decoded together, at least.
  i64 blockSize(u32 part) const {
    constexpr u32 kLargest = 12;  // as a power of two
    const opj_tccp_info_t& coding = info->m_default_tile_info.tccp_info[part];
    return i64{1} << std::min(coding.cblkw + coding.cblkh, kLargest);
  }

  opj_codestream_info_v2_t* info;
};

bool isAffordable(const opj_image_t& image, const Coding& coding) {
  if (!coding.info || coding.info->nbcomps < image.numcomps) return false;
  u64 samples = 0;
  i64 cost = 0;
  for (u32 i = 0; i < image.numcomps; ++i) {
    const u64 ofPart = u64{image.comps[i].w} * image.comps[i].h;
    samples += ofPart;
    if (samples > kMostSamples) return false;
    cost += static_cast<i64>(ofPart) * (kSample + kBlock / coding.blockSize(i));
  }
  work.spend(cost);
  return true;
}

bool isDecodable(std::string_view bytes) {
  const TimedWork timed(TimedWork::kNothing);
  const bool isBare = bytes.starts_with("\xFF\x4F");  // without a file's boxes around it
  const std::unique_ptr<opj_codec_t, Release<opj_destroy_codec>> codec(
      opj_create_decompress(isBare ? OPJ_CODEC_J2K : OPJ_CODEC_JP2));
  const std::unique_ptr<opj_stream_t, Release<opj_stream_destroy>> stream(
      opj_stream_default_create(OPJ_STREAM_READ));
  Source source{bytes};
  opj_stream_set_user_data(stream.get(), &source, nullptr);
  opj_stream_set_user_data_length(stream.get(), bytes.size());
  opj_stream_set_read_function(stream.get(), read);
  opj_stream_set_skip_function(stream.get(), skip);
  opj_stream_set_seek_function(stream.get(), seek);

  opj_dparameters_t parameters;
  opj_set_default_decoder_parameters(&parameters);
  opj_image_t* header = nullptr;
  const bool isRead =
      opj_setup_decoder(codec.get(), &parameters) && opj_read_header(stream.get(), codec.get(), &header);
  const std::unique_ptr<opj_image_t, Release<opj_image_destroy>> image(header);
  return isRead && isAffordable(*image, Coding(codec.get())) &&
         opj_decode(codec.get(), stream.get(), image.get());
}

std::string digestOf(std::string_view bytes) {
  constexpr int kBits = 256;
  const std::shared_ptr<QPDFCryptoImpl> digest = QPDFCryptoProvider::getImpl();
  digest->SHA2_init(kBits);
  digest->SHA2_update(reinterpret_cast<const u8*>(bytes.data()), bytes.size());
  digest->SHA2_finalize();
  return digest->SHA2_digest();
}

}  // namespace

// Each signature before an image asks for it.
bool isSoundJpeg2000(std::string_view bytes) {
  static std::set<std::string> sound;
  const std::string digest = digestOf(bytes);
  if (sound.contains(digest)) return true;
  if (!isDecodable(bytes)) return false;
  sound.insert(digest);
  return true;
}

}  // namespace host::cos
