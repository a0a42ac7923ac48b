#include "plugin/foundation/cos/cos_object.h"

#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/text/estring.h"
#include "plugin/foundation/text/strings.h"

CCosDict CCosStream::dict() const {
  const CCosDict found = hostCos_StreamDict(*this);
  if (found.getType() != kCosDict) hostCore_Raise(kErrGeneral);
  return found;
}

std::string_view CCosString::value() const {
  if (getType() != kCosString) return {};
  i32 length = 0;
  const char* bytes = hostCos_StringValue(*this, &length);
  return {bytes, static_cast<size_t>(length)};
}

std::string CCosString::stringValue() const {
  const std::string_view bytes = value();
  return std::string(bytes.substr(0, bytes.find('\0')));
}

CEStr CCosString::estrValue() const { return EStrNewFromCosObjImpl(*this); }

CQSText CCosString::getNewQSText() const {
  return guard(
      [&] {
        const std::string_view bytes = value();
        if (bytes.empty()) return CQSText::own(nullptr);
        return CQSText::own(hostQSExtra_TextFromSizedPdfString(bytes.data(), static_cast<i32>(bytes.size())));
      },
      [](const HostError&) { return CQSText::own(nullptr); });
}

bool LexicoGraphicOrder::operator()(CosObj a, CosObj b) const {
  switch (hostCos_ObjGetType(a)) {
    case kCosName:
      return miStrcmp(hostCore_AtomGetString(hostCos_NameValue(a)),
                      hostCore_AtomGetString(hostCos_NameValue(b))) < 0;
    case kCosString: {
      const std::string_view first = CCosString(a).value(), second = CCosString(b).value();
      return first.size() != second.size() ? first.size() < second.size() : first < second;
    }
    default:
      return CosObjLess()(a, b);
  }
}
