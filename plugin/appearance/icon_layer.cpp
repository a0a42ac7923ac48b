/*
 * Makes one icon of two by answering the host's handler calls itself. Size and flags are passed on
 * to the first icon, while the drawing is the first icon's stream followed by the second's. The
 * joined stream is served by callbacks too, from a heap object that owns both parts. Icon and
 * stream each find their state through the data pointer they were created with.
 */
#include "plugin/appearance/icon_layer.h"

#include <memory>
#include <utility>

namespace {

// --- two streams as one ---

struct JoinedStreams : CmiAlloc {
  CQSStm first, second;
  bool isFirstRead = false;
};

i32 Join2StmsHandlerReadProc(char* buffer, i32 count, void* data) {
  JoinedStreams& streams = *static_cast<JoinedStreams*>(data);
  if (!streams.isFirstRead) {
    // Nothing read means the first stream is at its end. The same call then goes on to the second,
    // because an answer of 0 would tell the reader that the whole is over. A short read is passed
    // on as it is.
    if (const i32 read = streams.first.read(buffer, 1, count)) return read;
    // A request for no bytes also yields 0 but says nothing about the end, so it doesn't close off
    // the first stream.
    streams.isFirstRead = count > 0;
  }
  return streams.second.read(buffer, 1, count);
}

void Join2StmsHandlerDestroyProc(void* data) { delete static_cast<JoinedStreams*>(data); }

constexpr _t_QSStmProcsRec sJoin2StmsHandler{.read = Join2StmsHandlerReadProc,
                                             .destroy = Join2StmsHandlerDestroyProc};

// --- two icons as one ---

struct LayeredIcon : CmiAlloc {
  // Lies inside the object that its own `data` points to, so one allocation holds both and one
  // delete ends both.
  _t_QVIconBundleRec6 record;
  _t_QVIconBundleRec6 *first = nullptr, *second = nullptr;
};

LayeredIcon& layersOf(_t_QVIconBundleRec6* icon) { return *static_cast<LayeredIcon*>(icon->data); }

void IconLayerMeasure(_t_QVIconBundleRec6* icon, i32* width, i32* height) {
  _t_QVIconBundleRec6* const first = layersOf(icon).first;
  first->handler->measure(first, width, height);
}

_t_QSStmRec* IconLayerOpenStm(_t_QVIconBundleRec6* icon, i16 state) {
  const auto open = [state](_t_QVIconBundleRec6* layer) {
    return CQSStm(layer->handler->openStm(layer, state));
  };
  // Both layers are asked for the same state. The order matters: what comes later in the joined
  // stream is drawn over what came before.
  CQSStm below = open(layersOf(icon).first), above = open(layersOf(icon).second);
  return join2Stms(std::move(below), std::move(above)).release();
}

u32 IconLayerGetFlags(_t_QVIconBundleRec6* icon) {
  _t_QVIconBundleRec6* const first = layersOf(icon).first;
  return first->handler->getFlags(first);
}

// The record goes with the object, so the icon can't be used afterwards. The two layers are left
// alone.
void IconLayerRelease(_t_QVIconBundleRec6* icon) { delete &layersOf(icon); }

constexpr IconHandlerRec sIconLayerHandler{.measure = IconLayerMeasure,
                                           .openStm = IconLayerOpenStm,
                                           .getFlags = IconLayerGetFlags,
                                           .release = IconLayerRelease};

}  // namespace

_t_QVIconBundleRec6* IconLayer(_t_QVIconBundleRec6* first, _t_QVIconBundleRec6* second) {
  LayeredIcon* const icon = new LayeredIcon;
  icon->record = {.handler = &sIconLayerHandler, .data = icon};
  icon->first = first;
  icon->second = second;
  return &icon->record;
}

CQSStm join2Stms(CQSStm first, CQSStm second) {
  auto streams = std::make_unique<JoinedStreams>();
  streams->first = std::move(first);
  streams->second = std::move(second);
  // Until the stream exists the pointer owns the parts, and frees them should opening throw. From
  // then on the destroy callback deletes them.
  CQSStm joined(hostQuenSupport_HandlerStreamOpen(&sJoin2StmsHandler, streams.get()));
  streams.release();  // they are the stream's now
  return joined;
}
