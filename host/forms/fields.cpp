#include "host/forms/fields.h"

#include <algorithm>
#include <array>
#include <deque>
#include <map>
#include <memory>
#include <unordered_map>
#include <unordered_set>

#include "host/api/notifications.h"
#include "host/api/pdmodel.h"
#include "host/api/support.h"
#include "host/api/verane.h"
#include "host/core/extensions.h"
#include "host/core/first_error.h"
#include "host/core/notifications.h"
#include "host/core/provide.h"
#include "host/core/tables.h"
#include "host/cos/document_files.h"
#include "host/documents/annotations.h"
#include "host/documents/document.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/documents/pages.h"
#include "host/forms/appearance.h"
#include "host/forms/content.h"
#include "host/forms/field_tree.h"
#include "host/forms/texts.h"
#include "host/forms/unlisted_fields.h"

// Stands for a widget in events; the same one for the life of the document.
struct CPDWidget {
  CosObj annot;
};

namespace host {
namespace {

// --- events

std::array<std::vector<Callback<void(FormsEventRecord*)>>, 16>& listeners() {
  static std::array<std::vector<Callback<void(FormsEventRecord*)>>, 16> all;
  return all;
}

void sendEvent(i32 event, FormsEventRecord record) {
  const HeldOpen open(record.document);
  FirstError errors;
  for (const auto& procedure : std::vector(listeners()[event])) errors.during([&] { procedure(&record); });
  errors.raise();
}

void sendEvent(i32 event, CPDField& field) { sendEvent(event, {field.document, &field, nullptr, {}}); }

void registerFieldEvent(i32 event, Callback<void(FormsEventRecord*)> procedure, void*, void*) {
  if (event < 0 || event >= i32(listeners().size()) || !procedure) throw HostError{kErrBadParameter, "event"};
  listeners()[event].push_back(procedure);
}

const WhenExtensionGone forgetListeners([](const Extension& extension) {
  for (auto& procedures : listeners())
    std::erase_if(procedures, [&](const auto& procedure) {
      return extension.owns(reinterpret_cast<const void*>(procedure.get()));
    });
});

// --- the fields of one document

CosObj formOf(_t_PDDoc* document) {
  return entryOf(hostCos_DocGetRoot(hostPDModel_DocGetCosDoc(document)), "QuenForm"_name);
}

// The entries that the field tree is read from.
struct TreeEntries {
  CosObj title, kids, subtype;
  friend bool operator==(const TreeEntries&, const TreeEntries&) = default;
};

TreeEntries treeEntriesOf(CosObj dict) {
  return {entryOf(dict, "T"_name), entryOf(dict, "Kids"_name), entryOf(dict, "Subtype"_name)};
}

class DocumentFields {
 public:
  explicit DocumentFields(_t_PDDoc* document) : document_(document) {
    requireDocument(document).whenChanged = [this](CosObj container) {
      if (parts_.contains(keyOf(container))) isRead_ = false;
      if (byObject_.contains(keyOf(container))) changed_.emplace(keyOf(container), container);
    };
  }
  DocumentFields(const DocumentFields&) = delete;
  DocumentFields& operator=(const DocumentFields&) = delete;

  // Reads the field tree again if it changed, and announces new fields.
  void refresh() {
    if (!isCurrent()) {
      isRead_ = true;
      FieldTree tree = readFieldTree(formOf(document_));
      unlisted_.addTo(tree);
      match(std::move(tree));
    }
    announce();
  }

  // Puts a new field behind the others, in the file's list and in ours, so that nothing is read again.
  void append(CosObj list, FoundField field) {
    const bool wasCurrent = isCurrent();
    hostCos_ArrayInsert(list, hostCos_ArrayLength(list), field.dict);
    isRead_ = wasCurrent;
    if (wasCurrent) enter(std::move(field), nullptr, nullptr);
  }

  // Takes a field or widget out of the form, in the file and here, so that nothing is read again.
  void remove(CosObj node) {
    const bool wasCurrent = isCurrent();
    const std::vector<CosObj> taken = takeFromForm(node);
    isRead_ = wasCurrent && !hasRepeated_;
    for (const CosObj dict : taken)
      if (isRead_) forget(dict);
  }

  // Runs a change during which new fields are entered but not announced yet.
  template <class Change>
  void announceAfter(Change change) {
    FirstError errors;
    const bool wasAnnouncing = std::exchange(isAnnouncing_, true);
    errors.during(change);
    isAnnouncing_ = wasAnnouncing;
    errors.during([&] { refresh(); });
    errors.raise();
  }

  const std::vector<CPDField*>& inOrder() {
    if (std::exchange(hasGaps_, false))
      std::erase_if(order_, [](const CPDField* field) { return field->dict == CosObj{}; });
    return order_;
  }
  CPDField* find(CosObj object) const {
    auto at = byObject_.find(keyOf(object));
    return at == byObject_.end() ? nullptr : at->second.field;
  }
  CPDField* find(const std::u16string& name) const {
    const auto at = byName_.lower_bound(name);
    return at == byName_.end() || at->first != name ? nullptr : at->second;
  }
  CPDWidget* widget(CosObj annot) {
    return &widgets_.try_emplace(keyOf(annot), CPDWidget{annot}).first->second;
  }

 private:
  // Several fields may have one name; the first is meant by it.
  using ByName = std::multimap<std::u16string, CPDField*>;
  struct Member {
    CPDField* field;
    TreeEntries entries;
    ByName::iterator name;  // of a field
  };

  // Values, flags and appearances of fields change all the time, and leave the tree as it is.
  bool isCurrent() {
    for (const auto& [key, object] : std::exchange(changed_, {}))
      isRead_ = isRead_ && isDict(object) && treeEntriesOf(object) == byObject_.at(key).entries;
    return isRead_;
  }

  // The field whose /Kids have this field or widget; null for the form's own. The /Parent there may be
  // missing, or name another one.
  CosObj holderOf(CosObj node) const {
    const CPDField* field = find(node);
    if (field && field->dict == node) field = field->parent;
    return field ? field->dict : CosObj{};
  }

  // Each container that is left empty goes too. Answers them all.
  std::vector<CosObj> takeFromForm(CosObj node) {
    std::vector<CosObj> taken{node};
    for (CosObj holder = holderOf(node); isDict(holder); holder = holderOf(node)) {
      const CosObj kids = entryOf(holder, "Kids"_name);
      hostCos_ArrayRemove(kids, node);
      if (lengthOf(kids) > 0) return taken;
      taken.push_back(node = holder);
    }
    const CosObj fields = entryOf(formOf(document_), "Fields"_name);
    if (isArray(fields)) hostCos_ArrayRemove(fields, node);
    return taken;
  }

  // A field that is gone has no dictionary any more.
  void forget(CosObj dict) {
    const auto at = byObject_.find(keyOf(dict));
    if (at == byObject_.end()) return;
    const auto [field, entries, name] = at->second;
    byObject_.erase(at);
    changed_.erase(keyOf(dict));
    if (field->dict != dict) {
      std::erase(field->widgets, dict);
      return;
    }
    byName_.erase(name);
    hasGaps_ = true;
    // Without its last field, one that has widgets holds no fields any more.
    isRead_ = !field->parent || field->parent->widgets.empty();
    clear(*field);
  }

  static void clear(CPDField& field) {
    field.dict = {};
    field.parent = nullptr;
    field.widgets.clear();
  }

  // Those who hear of a field see all of them, and what they cause starts no second round.
  void announce() {
    if (isAnnouncing_ || unannounced_.empty()) return;
    const HeldOpen open(document_);
    isAnnouncing_ = true;
    FirstError errors;
    while (!unannounced_.empty()) {
      CPDField& field = *unannounced_.front();
      unannounced_.pop_front();
      if (field.dict != CosObj{}) errors.during([&] { sendEvent(kFieldAdded, field); });
    }
    isAnnouncing_ = false;
    errors.raise();
  }

  // Gives each field of the file its handle: the one it had, that of a field of its name that lost its
  // dictionary, or a new one.
  void match(FieldTree tree) {
    std::vector<FoundField>& found = tree.fields;
    hasRepeated_ = tree.hasRepeated;
    std::unordered_map<u64, CPDField*> unmatched;
    for (CPDField* field : inOrder()) unmatched.emplace(keyOf(field->dict), field);
    std::vector<CPDField*> fields(found.size());
    auto take = [&](size_t i, CPDField* field) {
      fields[i] = field;
      unmatched.erase(keyOf(field->dict));
    };
    for (size_t i = 0; i < found.size(); ++i)
      if (auto at = unmatched.find(keyOf(found[i].dict)); at != unmatched.end()) take(i, at->second);
    for (size_t i = 0; i < found.size() && !unmatched.empty(); ++i) {
      CPDField* namesake = fields[i] ? nullptr : find(found[i].name);
      if (namesake && unmatched.contains(keyOf(namesake->dict))) take(i, namesake);
    }
    for (auto& [key, field] : unmatched) clear(*field);

    order_.clear();
    byObject_.clear();
    byName_.clear();
    const CosObj form = formOf(document_);
    parts_ = {keyOf(hostCos_DocGetRoot(hostPDModel_DocGetCosDoc(document_))), keyOf(form),
              keyOf(entryOf(form, "Fields"_name))};
    for (size_t i = 0; i < found.size(); ++i) {
      CPDField* parent = found[i].parent < 0 ? nullptr : fields[found[i].parent];
      fields[i] = enter(std::move(found[i]), fields[i], parent);
    }
  }

  // Makes the field when it isn't known yet.
  CPDField* enter(FoundField found, CPDField* known, CPDField* parent) {
    if (!known) {
      known = all_.emplace_back(std::make_unique<CPDField>()).get();
      unannounced_.push_back(known);
    }
    CPDField& field = *known;
    field.document = document_;
    field.dict = found.dict;
    field.parent = parent;
    field.hasFieldKids = found.hasFieldKids;
    field.widgets = std::move(found.widgets);
    // Callers keep the pointer to the bytes, so they only move when the name is another one.
    if (std::string name = toPdfText(found.name); name != field.name) field.name = std::move(name);
    order_.push_back(&field);
    const auto name = byName_.emplace(std::move(found.name), &field);
    byObject_.emplace(keyOf(field.dict), Member{&field, treeEntriesOf(field.dict), name});
    for (CosObj widget : field.widgets)
      byObject_.emplace(keyOf(widget), Member{&field, treeEntriesOf(widget), byName_.end()});
    parts_.insert(keyOf(entryOf(field.dict, "Kids"_name)));
    return known;
  }

  _t_PDDoc* document_;
  UnlistedFields unlisted_{document_};
  bool isRead_ = false;
  bool isAnnouncing_ = false;
  bool hasRepeated_ = false;  // the file lists a field or widget in several places
  bool hasGaps_ = false;      // in the order, by fields that are gone
  std::vector<std::unique_ptr<CPDField>> all_;
  std::deque<CPDField*> unannounced_;
  std::vector<CPDField*> order_;
  std::unordered_map<u64, Member> byObject_;  // fields and widgets
  ByName byName_;
  std::unordered_map<u64, CPDWidget> widgets_;
  std::unordered_set<u64> parts_;            // what the tree hangs on, besides fields and widgets
  std::unordered_map<u64, CosObj> changed_;  // fields and widgets, since the tree was looked at
};

// By handle of the document, which is never used again.
std::map<_t_PDDoc*, DocumentFields>& registry() {
  static std::map<_t_PDDoc*, DocumentFields> all;
  return all;
}

// As the file has them now. Null for a document that isn't open.
DocumentFields* currentFields(_t_PDDoc* document) {
  if (!findDocument(document)) return nullptr;
  DocumentFields& fields = registry().try_emplace(document, document).first->second;
  fields.refresh();
  return findDocument(document) ? &fields : nullptr;  // who hears of a new field may close it
}

template <class Key>
CPDField* findField(_t_PDDoc* document, const Key& key) {
  const DocumentFields* fields = currentFields(document);
  return fields ? fields->find(key) : nullptr;
}

// The signature plug-in keeps a list of signature fields. It is told through its own table; during a save it
// counts new fields by their event.
template <class... Arguments>
void tellPlugIn(const Operation<void(_t_PDDoc*, Arguments...)>& operation, _t_PDDoc* document,
                Arguments... more) {
  if (requireDocument(document).savesUnderWay) return;
  if (const auto tell = exportedProcedure(operation)) tell(document, more...);
}

void documentClosed(_t_PDDoc* document, void*) { registry().erase(document); }

void pagesDeleted(_t_PDDoc* document, i32, i32, i32 error, void*) {
  if (!error) tellPlugIn(hostVerane_DeletedSig, document);
}

void widgetLeaves(_t_PDDoc* document, CosObj widget) {
  DocumentFields* fields = currentFields(document);
  CPDField* field = fields ? fields->find(widget) : nullptr;
  if (field) sendEvent(kFieldWillBeRemoved, {document, field, fields->widget(widget), widget});
}

void leaveForm(_t_PDDoc* document, CosObj node) {
  if (DocumentFields* const fields = currentFields(document)) fields->remove(node);
}

[[maybe_unused]] const bool isListening = [] {
  widgetWillBeRemoved = widgetLeaves;
  removeFromForm = leaveForm;
  addNotificationHandler(kNotifyPDDocDidClose, {0, &documentClosed, nullptr});
  addNotificationHandler(kNotifyPagesDidDelete, {0, &pagesDeleted, nullptr});
  return true;
}();

// --- adding and removing

CosObj listOfFields(_t_PDDoc* document) {
  _t_CosDoc* objects = hostPDModel_DocGetCosDoc(document);
  CosObj form = formOf(document);
  if (!isDict(form)) {
    form = hostCos_NewDict(objects, 1, 4);
    // signpdf knows it by that, and otherwise drops its fields.
    hostCos_DictPut(form, "Type"_name, hostCos_NewName(objects, 0, "AcroForm"_name));
    hostCos_DictPut(hostCos_DocGetRoot(objects), "QuenForm"_name, form);
  }
  // Direct: poppler saves only the form when it adds a field, and so loses it in an indirect array.
  if (!isArray(entryOf(form, "Fields"_name)))
    hostCos_DictPut(form, "Fields"_name, hostCos_NewArray(objects, 0, 0));
  return requireDocument(document).sharedAnnotations.ownList(form, "Fields"_name);
}

// The rectangle of page space that is shown there.
_t_QSFixedRect toPageSpace(_t_PDPage* page, const _t_QSFixedRect& shown) {
  if (shown.left == shown.right && shown.top == shown.bottom) return {};
  _t_QSFixedMatrix matrix;
  hostPDModel_PageGetDefaultMatrix(page, &matrix);
  hostQuenSupport_FixedMatrixInvert(&matrix, &matrix);
  _t_QSFixedRect rect;
  hostQuenSupport_FixedMatrixTransformRect(&rect, &matrix, &shown);
  return rect;
}

// Documents for the archive need a look, also where there is nothing to see yet.
CosObj newEmptyLook(_t_CosDoc* document, const Box& place) {
  const CosObj looks = hostCos_NewDict(document, 0, 1);
  hostCos_DictPut(looks, "N"_name, newFormXObject(document, "", {0, 0, place.width(), place.height()}, {}));
  return looks;
}

CosObj newSignatureDict(_t_PDPage* page, std::u16string_view name, const _t_QSFixedRect& rect) {
  const CosObj pageDict = hostPDModel_PageGetCosObj(page);
  _t_CosDoc* objects = hostCos_ObjGetDoc(pageDict);
  const std::string title = toPdfText(name);
  const CosObj dict = hostCos_NewDict(objects, 1, 8);
  hostCos_DictPut(dict, "Type"_name, hostCos_NewName(objects, 0, "Annot"_name));
  hostCos_DictPut(dict, "Subtype"_name, hostCos_NewName(objects, 0, "Widget"_name));
  hostCos_DictPut(dict, "FT"_name, hostCos_NewName(objects, 0, "Sig"_name));
  hostCos_DictPut(dict, "T"_name, hostCos_NewString(objects, 0, title.data(), i32(title.size() - 2)));
  const _t_QSFixedRect place = toPageSpace(page, rect);
  hostCos_DictPut(dict, "Rect"_name, newRect(objects, place));
  hostCos_DictPut(dict, "P"_name, pageDict);
  hostCos_DictPut(dict, "F"_name, hostCos_NewInteger(objects, 0, 4));
  hostCos_DictPut(dict, "AP"_name, newEmptyLook(objects, Box(place)));
  // A page is turned clockwise and a widget the other way, so with the same angle it reads upright.
  if (const i32 rotation = hostPDModel_PageGetRotation(page)) {
    const CosObj characteristics = hostCos_NewDict(objects, 0, 1);
    hostCos_DictPut(characteristics, "R"_name, hostCos_NewInteger(objects, 0, rotation));
    hostCos_DictPut(dict, "MK"_name, characteristics);
  }
  return dict;
}

i32 docFindWidgetPage(_t_PDDoc* document, CosObj widget) {
  return requireDocument(document).annotationPages.indexOf(widget);
}

struct Place {
  OwnedPage page;
  i32 index = -1;
};

// Where the widget stands: on the page that it names, else on the one whose list has it.
Place findOnPage(_t_PDDoc* document, CosObj widget) {
  auto look = [&](i32 number) {
    Place place{OwnedPage(hostPDModel_DocAcquirePage(document, number)), -1};
    place.index = hostPDModel_PageGetAnnotIndex(place.page.get(), widget);
    return place;
  };
  if (const i32 named = hostPDModel_PageNumFromCosObj(entryOf(widget, "P"_name)); named >= 0)
    if (Place place = look(named); place.index >= 0) return place;
  const i32 listing = docFindWidgetPage(document, widget);
  return listing >= 0 ? look(listing) : Place();
}

// It leaves the form with the last page that shows it.
void removeWidget(_t_PDDoc* document, CosObj widget) {
  for (bool isOnOthers = true; isOnOthers;) {
    const Place place = findOnPage(document, widget);
    if (place.index < 0) {
      widgetLeaves(document, widget);
      return leaveForm(document, widget);
    }
    isOnOthers = requireDocument(document).sharedAnnotations.isOnOthers(place.page->dict, widget);
    hostPDModel_PageRemoveAnnot(place.page.get(), place.index);
  }
}

void removeOne(CPDField& field) {
  const CosObj dict = field.dict;
  const bool isSignature = isSignatureField(field);
  if (field.widgets.empty()) {
    sendEvent(kFieldWillBeRemoved, field);
    leaveForm(field.document, dict);
  }
  for (CosObj widget : std::vector(field.widgets)) removeWidget(field.document, widget);
  if (isSignature) tellPlugIn(hostVerane_DeletedSigEx, field.document, dict);
}

// --- operations

void docEnumFields(_t_PDDoc* document, HostBool terminalOnly, HostBool,
                   Callback<HostBool(CPDField*, void*)> procedure, void* data) {
  const HeldOpen open(document);
  for (CPDField* field : fieldsOf(document)) {
    if (field->dict == CosObj{} || (terminalOnly && field->hasFieldKids)) continue;
    if (!procedure(field, data)) return;
  }
}

CPDField* docGetFieldByName(_t_PDDoc* document, const char* name) {
  if (!name) return nullptr;
  std::string_view bytes = name;
  if (!bytes.starts_with("\xFE\xFF")) {
    CPDField* field = findField(document, fromPdfText(bytes));
    return field ? field : findField(document, fromUtf8(bytes));
  }
  size_t length = 2;
  while (name[length] || name[length + 1]) length += 2;
  return findField(document, fromPdfText({name, length}));
}

CPDField* fieldFromCosObj(CosObj object) {
  return isDict(object) ? findField(hostPDModel_DocFromCosDoc(hostCos_ObjGetDoc(object)), object) : nullptr;
}

// The field as the file has it now; null for null.
CPDField* current(CPDField* field) {
  if (field) currentFields(field->document);
  return field;
}

CosObj fieldGetCosObj(CPDField* field) { return current(field) ? field->dict : CosObj{}; }
const char* fieldGetName(CPDField* field) { return current(field) ? field->name.c_str() : ""; }
CosObj fieldGetValue(CPDField* field) { return current(field) ? inheritedEntry(*field, "V"_name) : CosObj{}; }

CPDField& requireField(CPDField* field) {
  if (fieldGetCosObj(field) == CosObj{}) throw HostError{kErrBadParameter, "field"};
  return *field;
}

// One that stands on its page only is known by its signature, and would be lost with that.
void listInForm(const CPDField& field) {
  if (field.parent || cos::indexIn(entryOf(formOf(field.document), "Fields"_name), field.dict) >= 0) return;
  const CosObj list = listOfFields(field.document);
  hostCos_ArrayInsert(list, lengthOf(list), field.dict);
}

HostBool fieldSetValue(CPDField* handle, CosObj value) {
  CPDField& field = requireField(handle);
  if (isNull(value) && isSignatureField(field)) listInForm(field);
  hostCos_DictPut(field.dict, "V"_name, value);
  rebuildAppearances(field);
  sendEvent(kFieldValueChanged, field);
  return 1;
}

void fieldAnnounceValueChanged(_t_PDDoc*, CPDField* field) {
  if (field) sendEvent(kFieldValueChanged, *field);
}

enum FlagSet : i32 { kWidgetFlags = 0, kFieldFlags = 1, kAppearances = 6 };

u32 fieldGetFlags(CPDField* field, i32 set) {
  if (!current(field)) return 0;
  if (set == kFieldFlags) return u32(integerOf(inheritedEntry(*field, "Ff"_name)).value_or(0));
  return set == kWidgetFlags && !field->widgets.empty() ? hostPDModel_AnnotGetFlags(field->widgets[0]) : 0;
}

void fieldSetFlags(CPDField* handle, i32 set, u32 flags) {
  CPDField& field = requireField(handle);
  const u32 known = fieldGetFlags(&field, set), changed = known ^ flags;
  bool isChanged = false;
  auto write = [&](CosObj dict, Atom key, u32 before) {
    const u32 now = (before & ~changed) | (flags & changed);
    if (before == now) return;
    hostCos_DictPut(dict, key, hostCos_NewInteger(hostCos_ObjGetDoc(dict), 0, i32(now)));
    isChanged = true;
  };
  if (set == kAppearances) rebuildAppearances(field);
  if (set == kFieldFlags) write(field.dict, "Ff"_name, known);
  // The caller knows those of the first widget. What differs in others stays theirs: one may be hidden.
  if (set == kWidgetFlags)
    for (CosObj widget : field.widgets) write(widget, "F"_name, hostPDModel_AnnotGetFlags(widget));
  if (isChanged) sendEvent(kFieldAttributeChanged, field);
}

HostBool fieldIsTerminal(CPDField* field) { return current(field) && !field->hasFieldKids; }
HostBool fieldIsValid(CPDField* field) { return fieldGetCosObj(field) != CosObj{}; }

const Provided provided{
    {hostQuenForm_DocEnumFields, docEnumFields},
    {hostQuenForm_DocGetFieldByName, docGetFieldByName},
    {hostQuenForm_FieldFromCosObj, fieldFromCosObj},
    {hostQuenForm_FieldGetCosObj, fieldGetCosObj},
    {hostQuenForm_FieldGetName, fieldGetName},
    {hostQuenForm_FieldGetValue, fieldGetValue},
    {hostQuenForm_FieldSetValue, fieldSetValue},
    {hostQuenForm_FieldAnnounceValueChanged, fieldAnnounceValueChanged},
    {hostQuenForm_FieldGetFlags, fieldGetFlags},
    {hostQuenForm_FieldSetFlags, fieldSetFlags},
    {hostQuenForm_FieldIsTerminal, fieldIsTerminal},
    {hostQuenForm_FieldIsValid, fieldIsValid},
    {hostQuenForm_DocFindWidgetPage, docFindWidgetPage},
    {hostQuenForm_RegisterFieldEvent, registerFieldEvent},
};

}  // namespace

CPDField* addSignatureField(_t_PDDoc* document, std::string_view name, i32 page, const _t_QSFixedRect& rect) {
  const std::u16string title = fromUtf8(name);
  DocumentFields* fields = currentFields(document);
  if (!fields || title.empty() || title.find(u'.') != title.npos || fields->find(title))
    throw HostError{kErrGeneral, "field name"};
  hostPDModel_DocPrepareCatalogEdit(document, 1, 0);
  const OwnedPage owner(hostPDModel_DocAcquirePage(document, page));
  const CosObj dict = newSignatureDict(owner.get(), title, rect);
  // The annotation is told of first, then the field.
  fields->announceAfter([&] {
    fields->append(listOfFields(document), {.dict = dict, .name = title, .widgets = {dict}});
    addAnnot(owner.get(), -2, dict);
  });
  tellPlugIn(hostVerane_AddedSigEx, document, dict);
  return fields->find(dict);
}

CPDField* fieldNamed(_t_PDDoc* document, std::string_view name) {
  CPDField* const field = findField(document, fromUtf8(name));
  return field ? field : findField(document, fromPdfText(name));
}

void removeField(_t_PDDoc* document, std::string_view name) {
  const CPDField* top = fieldNamed(document, name);
  std::vector<CPDField*> leaving;
  for (CPDField* field : fieldsOf(document))
    for (const CPDField* at = field; at && top; at = at->parent)
      if (at == top && !field->hasFieldKids) leaving.push_back(field);
  // Containers go with the last field in them.
  for (CPDField* field : leaving) removeOne(*field);
}

std::vector<CPDField*> fieldsOf(_t_PDDoc* document) {
  DocumentFields* const fields = currentFields(document);
  return fields ? fields->inOrder() : std::vector<CPDField*>();
}

CosObj inheritedEntry(const CPDField& field, Atom key) {
  for (const CPDField* at = &field; at; at = at->parent)
    if (const CosObj value = entryOf(at->dict, key); !isNull(value)) return value;
  return {};
}

bool isSignatureField(const CPDField& field) {
  return nameOf(inheritedEntry(field, "FT"_name)) == "Sig"_name || !isNull(signatureOf(field.dict));
}

}  // namespace host
