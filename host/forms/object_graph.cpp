/*
 * Walks breadth first from one object and records what it meets. The list of objects is also the
 * queue: visiting one appends its new neighbours, and the loop goes on until it catches up with
 * the end. This order is what makes the first link to an object lie on a shortest way.
 */
#include "host/forms/object_graph.h"

#include <unordered_map>

#include "host/documents/objects.h"

namespace host {
namespace {

class GraphReader {
 public:
  ObjectGraph read(CosObj start) {
    enter(start, 0, 0);
    for (u32 at = 0; at < graph_.objects.size(); ++at) {
      const CosObj object = graph_.objects[at];
      current_ = {.from = at, .to = 0, .key = kNoAtom, .index = 0};
      isArray_ = isArray(object);
      hostCos_ObjEnum(object, &visit, this);
    }
    return std::move(graph_);
  }

 private:
  static HostBool visit(CosObj keyOrElement, CosObj value, void* data) {
    auto& reader = *static_cast<GraphReader*>(data);
    if (reader.isArray_) {
      reader.follow(keyOrElement);
      // Counts elements that aren't followed too, so the index is the true place in the array.
      ++reader.current_.index;
    } else {
      reader.current_.key = hostCos_NameValue(keyOrElement);
      reader.follow(value);
    }
    return 1;
  }

  void follow(CosObj object) {
    const i32 type = hostCos_ObjGetType(object);
    const bool isContainer = type == kCosDict || type == kCosArray || type == kCosStream;
    // Direct scalars and nulls are no nodes of the graph.
    if (!isContainer && (type == kCosNull || !hostCos_ObjIsIndirect(object))) return;
    // The number that the link gets below. It must be taken before enter, which stores it for a
    // new object.
    const u32 link = u32(graph_.links.size());
    current_.to = enter(object, graph_.distances[current_.from] + 1, link);
    graph_.links.push_back(current_);
  }

  u32 enter(CosObj object, u32 distance, u32 link) {
    const auto [at, isNew] = places_.try_emplace(keyOf(object), u32(graph_.objects.size()));
    if (isNew) {
      graph_.objects.push_back(object);
      graph_.distances.push_back(distance);
      graph_.firstLinks.push_back(link);
    }
    return at->second;
  }

  ObjectGraph graph_;
  std::unordered_map<u64, u32> places_;
  ObjectGraph::Link current_;
  bool isArray_ = false;
};

}  // namespace

ObjectGraph readObjectGraph(CosObj start) { return GraphReader().read(start); }

}  // namespace host
