// The object walker: tells an agent about the objects that it asked for, each with the way that leads there.
#include <algorithm>
#include <optional>
#include <queue>
#include <unordered_set>

#include "host/api/auditor.h"
#include "host/api/coretool.h"
#include "host/core/provide.h"
#include "host/core/work.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/forms/object_graph.h"

// The containers from the start to the one that holds the reported object, and how the way leaves each.
struct tagAuditorStack {
  // What an object is by itself, wherever it stands.
  struct Nature {
    u32 code = 0;  // none: its place decides
    bool isFont = false;
  };
  struct Step {
    CosObj container;
    Nature nature;
    Atom key = kNoAtom;  // none: an array element
    u32 index = 0;
  };
  std::vector<Step> steps;

  const Step* at(u32 position) const { return position < steps.size() ? &steps[position] : nullptr; }
};

namespace host {
namespace {

// Objects have many ways to them in a file that links pages, annotations and parents to each other. What
// stays undecided after so many steps counts against the document, which is the safe side.
constexpr size_t kMostStepsForObject = 10'000;
constexpr size_t kMostSteps = 2'000'000;

// --- kinds of objects

bool isOneOf(Atom name, std::initializer_list<Atom> names) {
  return std::find(names.begin(), names.end(), name) != names.end();
}

bool isAnnotation(CosObj object) {
  return isDict(object) && nameOf(entryOf(object, "Subtype"_name)) != kNoAtom &&
         (nameOf(entryOf(object, "Type"_name)) == "Annot"_name || isArray(entryOf(object, "Rect"_name)));
}

bool isKnownAnnotation(Atom subtype) {
  return isOneOf(subtype, {"Text"_name,        "Link"_name,           "FreeText"_name,  "Line"_name,
                           "Square"_name,      "Circle"_name,         "Highlight"_name, "Underline"_name,
                           "Squiggly"_name,    "StrikeOut"_name,      "Stamp"_name,     "Ink"_name,
                           "Popup"_name,       "FileAttachment"_name, "Sound"_name,     "Movie"_name,
                           "PrinterMark"_name, "TrapNet"_name,        "Screen"_name,    "Polygon"_name,
                           "Polyline"_name,    "Caret"_name});
}

bool isAction(CosObj object) {
  return isDict(object) && isOneOf(nameOf(entryOf(object, "S"_name)),
                                   {"GoTo"_name, "GoToR"_name, "GoToE"_name, "Launch"_name, "Thread"_name,
                                    "URI"_name, "Sound"_name, "Movie"_name, "Hide"_name, "Named"_name,
                                    "SubmitForm"_name, "ResetForm"_name, "ImportData"_name, "JavaScript"_name,
                                    "SetOCGState"_name, "Rendition"_name, "Trans"_name, "GoTo3DView"_name});
}

u32 ownCode(CosObj object) {
  if (!isDict(object)) return 0;
  const Atom type = nameOf(entryOf(object, "Type"_name));
  if (type == "Page"_name) return kAuditorPage;
  const Atom subtype = nameOf(entryOf(object, "Subtype"_name));
  if (subtype == "Widget"_name || hostCos_DictKnown(object, "FT"_name)) return kAuditorFormField;
  if (isAnnotation(object))
    return isKnownAnnotation(subtype) ? kAuditorAnnotation : kAuditorUnknownAnnotation;
  return 0;
}

bool isFont(CosObj object) { return nameOf(entryOf(object, "Type"_name)) == "Font"_name; }

// What everything below this entry belongs to; 0 when it changes nothing.
u32 regionCode(const tagAuditorStack::Step& step, bool isFirst) {
  const u32 container = step.nature.code;
  if (isFirst && step.key == "DSS"_name) return kAuditorValidationData;
  if (isFirst && step.key == "Extensions"_name) return kAuditorRewritten;
  if (isFirst && step.key == "Metadata"_name) return kAuditorMetadata;
  if (container == kAuditorFormField && step.key == "V"_name) return kAuditorValue;
  if (isOneOf(step.key, {"DocMDP"_name, "UR3"_name})) return kAuditorValue;
  if (container && step.key == "AP"_name) return kAuditorAppearanceDict;
  return step.nature.isFont ? u32{kAuditorFont} : 0;
}

// Anybody can write /Type /Pages, and what has this code may change.
bool isInPageTree(const tagAuditorStack& stack) {
  const auto goesDown = [](const tagAuditorStack::Step& step) {
    return isOneOf(step.key, {"Kids"_name, kNoAtom});
  };
  return stack.steps.front().key == "Pages"_name &&
         std::all_of(stack.steps.begin() + 1, stack.steps.end(), goesDown);
}

// What goes when comments are removed, when a form is saved, or when validation data are renewed.
bool mayVanish(const tagAuditorStack& stack, CosObj object) {
  if (stack.steps.empty()) return false;
  const auto isComment = [](CosObj dict) { return isAnnotation(dict) && ownCode(dict) != kAuditorFormField; };
  if (ownCode(object)) return isComment(object);
  const Atom key = stack.steps.back().key;
  if (key == "Metadata"_name || (isArray(object) && isOneOf(key, {"Annots"_name, "Fields"_name})))
    return true;
  for (auto step = stack.steps.rbegin(); step != stack.steps.rend(); ++step)
    if (step->nature.code) return isComment(step->container);
  return isOneOf(stack.steps.front().key, {"Metadata"_name, "DSS"_name, "StructTreeRoot"_name});
}

u32 typeCode(const tagAuditorStack& stack, CosObj object) {
  if (stack.steps.empty()) return kAuditorCatalog;
  const bool isStream = hostCos_ObjGetType(object) == kCosStream;
  const tagAuditorStack::Step& last = stack.steps.back();
  if (last.key == "Length"_name && hostCos_ObjGetType(last.container) == kCosStream)
    return kAuditorStreamLength;
  if (const u32 own = ownCode(object)) return own;
  if (isInPageTree(stack)) return kAuditorPageTree;
  u32 region = 0;
  for (size_t i = 0; i < stack.steps.size(); ++i) {
    // A way that goes on through a page, a field or an annotation has left what it was in before.
    if (stack.steps[i].nature.code) region = 0;
    if (!region) region = regionCode(stack.steps[i], i == 0);
  }
  if (region == kAuditorAppearanceDict && isStream) return kAuditorAppearanceStream;
  if (region) return region;
  if (isFont(object)) return kAuditorFont;
  if (isAction(object)) return kAuditorAction;
  if (isStream && nameOf(entryOf(object, "Subtype"_name)) == "Image"_name) return kAuditorImage;
  if (isStream && nameOf(entryOf(object, "Subtype"_name)) == "Form"_name) return kAuditorFormXObject;
  return kAuditorOther;
}

// --- the walk

class Walker {
 public:
  void setAgent(tagAuditorAgent* agent, u32 kind) {
    agent_ = agent;
    isForDeleted_ = kind == kAuditorDeletedObjects;
  }
  void stop() { isStopped_ = true; }

  void walk(CosObj start) {
    if (!agent_) throw HostError{kErrBadParameter, "no agent"};
    std::unordered_set<u64> wanted;
    for (u32 i = 0; i < agent_->numIds; ++i)
      wanted.insert(idKey(agent_->ids[i].number, agent_->ids[i].generation));
    if (!wanted.empty()) {
      graph_ = readObjectGraph(start);
      natures_.assign(graph_.objects.size(), std::nullopt);
      std::vector<u32> undecided;
      for (u32 at = 0; at < graph_.objects.size() && !isStopped_; ++at) {
        const CosObj object = graph_.objects[at];
        if (!hostCos_ObjIsIndirect(object) ||
            !wanted.contains(
                idKey(hostCoreTool_CosObjGetID(object), hostCoreTool_CosObjGetGeneration(object))))
          continue;
        if (report(at, firstWay(at)) == kAuditorUndecided) undecided.push_back(at);
      }
      tryOtherWays(undecided);
    }
    if (agent_->postProcess) agent_->postProcess(agent_);
  }

 private:
  using Way = std::vector<u32>;  // links from the start on

  static u64 idKey(u32 number, u16 generation) { return u64{number} << 16 | generation; }

  Way firstWay(u32 object) const {
    Way way;
    for (u32 at = object; at; at = graph_.links[way.back()].from) way.push_back(graph_.firstLinks[at]);
    std::reverse(way.begin(), way.end());
    return way;
  }

  // Long ways lead through the same containers again and again.
  const tagAuditorStack::Nature& natureOf(u32 place) {
    auto& known = natures_[place];
    if (!known) known = {ownCode(graph_.objects[place]), isFont(graph_.objects[place])};
    return *known;
  }

  u32 report(u32 place, const Way& way) {
    work.spend(std::ssize(way));
    tagAuditorStack stack;
    for (u32 number : way) {
      const ObjectGraph::Link& link = graph_.links[number];
      stack.steps.push_back({graph_.objects[link.from], natureOf(link.from), link.key, link.index});
    }
    const CosObj object = graph_.objects[place];
    const u32 code =
        isForDeleted_ && mayVanish(stack, object) ? u32{kAuditorRewritten} : typeCode(stack, object);
    CosObj unused;
    return agent_->objIDFound(agent_, object, &code, 1, &stack, &unused);
  }

  // An object that the agent couldn't judge by its first way is reported again for each other way, shorter
  // ones first, until it is settled.
  void tryOtherWays(const std::vector<u32>& undecided) {
    if (undecided.empty() || isStopped_) return;
    linksTo_.assign(graph_.objects.size(), {});
    for (u32 link = 0; link < graph_.links.size(); ++link) linksTo_[graph_.links[link].to].push_back(link);
    size_t left = kMostSteps;
    for (u32 object : undecided) {
      if (isStopped_ || !left) return;
      left -= tryOtherWays(object, std::min(left, kMostStepsForObject));
    }
  }

  // Goes backwards from the object. No object stands twice on a way, so every way ends.
  size_t tryOtherWays(u32 object, size_t limit) {
    struct Step {
      u32 at;      // object reached
      u32 link;    // from it towards the reported object
      u32 next;    // step that this one continues
      u32 length;  // links so far
    };
    std::vector<Step> steps{{object, 0, 0, 0}};
    using Candidate = std::pair<u32, u32>;  // shortest whole length, step
    std::priority_queue<Candidate, std::vector<Candidate>, std::greater<>> candidates;
    candidates.push({0, 0});
    while (!candidates.empty()) {
      const u32 number = candidates.top().second;
      candidates.pop();
      if (steps[number].at == 0) {
        Way way;
        for (u32 at = number; at; at = steps[at].next) way.push_back(steps[at].link);
        if (way != firstWay(object) && report(object, way) != kAuditorUndecided) return steps.size();
        if (isStopped_) return steps.size();
        continue;
      }
      for (u32 link : linksTo_[steps[number].at]) {
        if (steps.size() >= limit) break;
        const u32 from = graph_.links[link].from;
        bool isOnWay = false;
        for (u32 at = number; !isOnWay; at = steps[at].next) {
          isOnWay = steps[at].at == from;
          if (!at) break;
        }
        if (isOnWay) continue;
        const u32 length = steps[number].length + 1;
        candidates.push({length + graph_.distances[from], u32(steps.size())});
        steps.push_back({from, link, number, length});
      }
    }
    return steps.size();
  }

  tagAuditorAgent* agent_ = nullptr;
  bool isForDeleted_ = false, isStopped_ = false;
  ObjectGraph graph_;
  std::vector<std::optional<tagAuditorStack::Nature>> natures_;
  std::vector<std::vector<u32>> linksTo_;
};

Walker& walkerOf(void* handle) {
  if (!handle) throw HostError{kErrBadParameter, "walker"};
  return *static_cast<Walker*>(handle);
}

void* create(u32) { return new Walker; }
void destroy(void* walker) { delete static_cast<Walker*>(walker); }
void registerAgent(void* walker, tagAuditorAgent* agent, u32 kind) { walkerOf(walker).setAgent(agent, kind); }
void traverse(void* walker, const CosObj* start, u32) { walkerOf(walker).walk(*start); }
void stopTraverse(void* walker) { walkerOf(walker).stop(); }

u32 stackGetDepth(tagAuditorStack* stack) { return u32(stack->steps.size()); }
CosObj stackGetObj(tagAuditorStack* stack, u32 position) {
  const auto* step = stack->at(position);
  return step ? step->container : CosObj{};
}
HostBool stackEntryIsDictKey(tagAuditorStack* stack, u32 position) {
  const auto* step = stack->at(position);
  return step && step->key != kNoAtom;
}
HostBool stackEntryIsArrayIndex(tagAuditorStack* stack, u32 position) {
  const auto* step = stack->at(position);
  return step && step->key == kNoAtom;
}
Atom stackEntryGetKey(tagAuditorStack* stack, u32 position) {
  const auto* step = stack->at(position);
  return step ? step->key : kNoAtom;
}
u32 stackEntryGetIndex(tagAuditorStack* stack, u32 position) {
  const auto* step = stack->at(position);
  return step ? step->index : 0;
}

const Provided provided{
    {hostAuditor_Create, create},
    {hostAuditor_Destroy, destroy},
    {hostAuditor_RegisterAgent, registerAgent},
    {hostAuditor_Traverse, traverse},
    {hostAuditor_StopTraverse, stopTraverse},
    {hostAuditor_StackGetDepth, stackGetDepth},
    {hostAuditor_StackGetObj, stackGetObj},
    {hostAuditor_StackEntryIsDictKey, stackEntryIsDictKey},
    {hostAuditor_StackEntryIsArrayIndex, stackEntryIsArrayIndex},
    {hostAuditor_StackEntryGetKey, stackEntryGetKey},
    {hostAuditor_StackEntryGetIndex, stackEntryGetIndex},
};

}  // namespace
}  // namespace host
