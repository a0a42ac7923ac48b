/*
 * Turns the findings about a document into texts for people. Both entry points pass each key, from
 * a dictionary or a cabinet, to one Warnings object, which looks it up in kFindings and collects
 * string ids. finish() then adds what depends on the level and the form, and only there are ids
 * turned into texts. The warnings therefore follow the order of the keys in the source, not that
 * of the table.
 */
#include "plugin/core/legal_warnings.h"

#include <algorithm>
#include <string_view>

#include "host/api/xfa.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/cos/cos_object.h"
#include "plugin/foundation/text/string_ids.h"
#include "plugin/foundation/values/cabinet.h"

namespace {

// Ties a key of the findings to its warning. Several keys may share one warning.
struct Finding {
  std::string_view name;
  StrIDS warning;
  bool isToldOnce = false;  // others say the same
};

constexpr Finding kFindings[] = {
    {"JavaScriptActions", IDS_VERANE_CERTDOCWARNING_JS},
    {"LaunchActions", IDS_VERANE_CERTDOCWARNING_LE},
    {"URIActions", IDS_VERANE_CERTDOCWARNING_URL},
    {"MovieActions", IDS_VERANE_CERTDOCWARNING_MOVIE, true},
    {"3DStream", IDS_VERANE_CERTDOCWARNING_MOVIE, true},
    {"SoundActions", IDS_VERANE_CERTDOCWARNING_SOUND},
    {"HideAnnotationActions", IDS_VERANE_CERTDOCWARNING_HIDEANNOT},
    {"GoToRemoteActions", IDS_VERANE_CERTDOCWARNING_GOTOREMOTE},
    {"RenditionActions", IDS_VERANE_CERTDOCWARNING_RENDITION},
    {"AlternateImages", IDS_VERANE_CERTDOCWARNING_ALTIMAGE},
    {"ImportData", IDS_VERANE_CERTDOCWARNING_EXTERNALSTREAM},
    {"ExternalStreams", IDS_VERANE_CERTDOCWARNING_EXTERNALSTREAM},
    {"ExternalRefXobjects", IDS_VERANE_CERTDOCWARNING_EXTERNALXOBJ},
    {"NonEmbeddedFonts", IDS_VERANE_CERTDOCWARNING_UNEMBEDDEDFONT},
    {"ExternalOPIdicts", IDS_VERANE_CERTDOCWARNING_EXTERNALOPIDICTS},
    {"DevDepGS_OP", IDS_VERANE_CERTDOCWARNING_DEVDEP, true},
    {"DevDepGS_HT", IDS_VERANE_CERTDOCWARNING_DEVDEP, true},
    {"DevDepGS_TR", IDS_VERANE_CERTDOCWARNING_DEVDEP, true},
    {"DevDepGS_UCR", IDS_VERANE_CERTDOCWARNING_DEVDEP, true},
    {"DevDepGS_BG", IDS_VERANE_CERTDOCWARNING_DEVDEP, true},
    {"DevDepGS_FL", IDS_VERANE_CERTDOCWARNING_DEVDEP, true},
    {"OptionalContent", IDS_VERANE_CERTDOCWARNING_LAYERS},
};

// Serves one call: add() for each key, then finish() once, since finish() appends to the same ids.
class Warnings {
 public:
  explicit Warnings(bool fontsByPreference) : m_fontsByPreference(fontsByPreference) {}

  void add(std::string_view name) {
    const auto finding = std::find_if(std::begin(kFindings), std::end(kFindings),
                                      [&](const Finding& each) { return each.name == name; });
    // Keys without a row in the table give no warning, so other entries may stand beside the
    // findings.
    if (finding == std::end(kFindings)) return;
    const bool isTold = std::find(m_ids.begin(), m_ids.end(), finding->warning) != m_ids.end();
    // After DevDepGS_OP has added its warning, DevDepGS_HT finds the same id in the list and adds
    // nothing.
    if (finding->isToldOnce && isTold) return;
    // Dropped only if the caller leaves it to the preference and that is off, as it is by default.
    // With fontsByPreference false the preference isn't even read.
    if (finding->warning == IDS_VERANE_CERTDOCWARNING_UNEMBEDDEDFONT && m_fontsByPreference &&
        !gpMain->GetPrefs()->getBool("Verane:EnNonEmbFontBrisvaleWarn", false))
      return;
    m_ids.push_back(finding->warning);
  }

  miVector<CQSText> finish(_t_PDDoc* document, VRMDPType level) {
    if (level == kMDPComments) m_ids.push_back(IDS_VERANE_CERTDOCWARNING_ALLOWCOMMENTS);
    // The table of the forms extension is optional, so its pointer is tested before the call that
    // needs it.
    if (gXFAHFT && hostXFA_DocIsDynamic(document)) m_ids.push_back(IDS_VERANE_CERTDOCWARNING_DOCISDYNAMIC);
    miVector<CQSText> texts;
    for (const StrIDS id : m_ids) {
      CQSText text;
      text.set(id);
      // An id whose text comes out empty would otherwise show up as a blank warning.
      if (!text.isEmpty()) texts.push_back(std::move(text));
    }
    return texts;
  }

 private:
  const bool m_fontsByPreference;
  miVector<StrIDS> m_ids;
};

}  // namespace

miVector<CQSText> CreateScrubberWarningStrings(_t_PDDoc* document, CosObj findings, VRMDPType level,
                                               bool fontsByPreference) {
  Warnings warnings(fontsByPreference);
  CCosDict(findings).forEach([&](Atom key, CCosObj) { warnings.add(hostCore_AtomGetString(key)); });
  return warnings.finish(document, level);
}

miVector<CQSText> CreateScrubberWarningStrings(_t_PDDoc* document, _t_QSCabinet* findings, VRMDPType level,
                                               bool fontsByPreference) {
  Warnings warnings(fontsByPreference);
  CQSCabRef(findings).enumerate([&](const char* key, CabinetType) {
    warnings.add(key);
    // True goes on to the next key; false would end the enumeration.
    return true;
  });
  return warnings.finish(document, level);
}
