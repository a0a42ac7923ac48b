#include "host/cos/jpeg2000.h"

#include <openjpeg.h>

#include <algorithm>
#include <memory>
#include <span>

#include "host/core/work.h"

namespace host::cos {
namespace {

// What is decoded takes four bytes for each.
constexpr u64 kMostSamples = u64{1} << 26;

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

bool isOfModestSize(const opj_image_t& image) {
  u64 samples = 0;
  for (const opj_image_comp_t& part : std::span(image.comps, image.numcomps)) samples += u64{part.w} * part.h;
  return samples <= kMostSamples;
}

}  // namespace

bool isSoundJpeg2000(std::string_view bytes) {
  const TimedWork timed;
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
  return isRead && isOfModestSize(*image) && opj_decode(codec.get(), stream.get(), image.get());
}

}  // namespace host::cos
