// An extension for XFA forms as far as it keeps data signatures. Make it before the host starts.
#pragma once

#include <gtest/gtest.h>

#include <string>

#include "host/api/script.h"
#include "host/api/xfa.h"
#include "host/test/driver.h"
#include "host/test/script_driver.h"

// Its signatures are the script objects in the array `items`.
class FormsExtension {
 protected:
  enum Operation : i32 { kAdded = 1, kRemoved = 2, kStatusChanged = 3 };
  using Report = void(_t_PDDoc* document, i32 operation, _s_JVObjectRec* signature, _s_JVObjectRec* info);

  FormsExtension() {
    hostTest_SetTable("XFA", 2, 1);
    hostTest_Replace(hostXFA_DocHasXFA, [](_t_PDDoc*) -> HostBool { return 0; });
    hostTest_Replace(hostXFA_DocIsDynamic, [](_t_PDDoc*) -> HostBool { return 0; });
    hostTest_Replace(hostXFA_DocGetDataSigManager, [](_t_PDDoc*) { return collection; });
    hostTest_Replace(hostXFA_DocSetDataSigProc, [](_t_PDDoc*, Callback<Report> made) { report = made; });
    hostTest_Replace(hostXFA_DataSigVerify, [](_s_JVObjectRec*, i32 index, HostBool, i32, _s_JVObjectRec*) {
      asked += "verify " + std::to_string(index) + ' ';
    });
    hostTest_Replace(hostXFA_DataSigShowProperties,
                     [](_s_JVObjectRec*, i32 index) { asked += "show " + std::to_string(index) + ' '; });
  }

  // From now on every document has three: a, b and c.
  static void keepDataSignatures() {
    run("a = {}, b = {}, c = {}, items = [a, b, c], info = {};"
        "all = {item: function(i) { return items[i]; }, get length() { return items.length; }};");
    collection = object("all");
  }
  static void reportStatus(_t_PDDoc* document, const char* name, _t_QSCabinet* status) {
    hostJV_ObjectSetPrivateData(object("info"), "signatureInfo", status);
    report(document, kStatusChanged, object(name), object("info"));
  }

  static void run(const char* script) {
    std::string result;
    EXPECT_TRUE(hostTest_RunScript("Console", "Exec", nullptr, script, &result)) << result;
  }
  static _s_JVObjectRec* object(const char* name) {
    _s_JVContextRec* const script = hostJV_ContextGetPrimary();
    _s_JVValRec* const result = hostJV_ValCreate(script, 1);
    hostJV_ObjectGet(hostJV_ContextGetGlobalObject(script), hostJV_ValCreateString(script, 1, name), result);
    return hostJV_ValGetObject(result, 1);
  }

  static inline Callback<Report> report;
  static inline _s_JVObjectRec* collection = nullptr;
  static inline std::string asked;
};
