// "JVHFT": the script engine. One context for the host's whole life; values are host records that the caller
// or a bracket owns, objects are counted handles, one for each script object.
//
// Texts given as `const char*` are UTF-8, PDFDocEncoding, or FE FF + UTF-16BE ended by 00 00; null reads as
// "". Texts answered are UTF-8. `own` says who frees a result: 0 the caller, 1 the engine, when the outermost
// bracket closes. A HostBool answer of 0 means failure.
#pragma once

#include "host/api/table.h"

HOST_TABLE(JV, "JVHFT", 0x100, gJVHFT, gJVVersion);

struct _s_JVContextRec;
struct _s_JVValRec;
struct _s_JVScriptRec;
struct JVExec;
struct JVClass;

// What a value holds. Only native code makes texts; whatever comes from a script reads as a string.
enum JVValType : i32 {
  kJVBoolean = 0,
  kJVNumber = 1,
  kJVObject = 2,  // arrays and functions too
  kJVString = 3,
  kJVUndefined = 4,
  kJVNull = 5,
  kJVText = 6,
};

enum ArgType : i32 {
  kArgBoolean = 0,  // HostBool
  kArgNumber = 1,   // i32 with flag1, else double
  kArgObject = 2,   // _s_JVObjectRec*
  kArgString = 3,   // const char*, UTF-8
  kArgEnd = 5,
  kArgText = 6,  // _t_QSTextRec*
};

// One argument of a script member. A table of them ends with {nullptr, kArgEnd, 0, 1}; with {nullptr,
// kArgEnd, 1, 1} when no other name may be given.
struct ArgSpec {
  const char* name = nullptr;
  i32 type = kArgEnd;
  u16 flag1 = 0;         // numbers: 1 = integer
  u16 flag2 = 0;         // 1 = may be left out, dest keeps its default
  void* dest = nullptr;  // takes the value
  u16 supplied = 0;      // set by the parser
  u16 zero = 0;
};

// Codes of errors that scripts see.
enum ScriptErrorCode : i32 {
  kScriptBadArgument = 1,
  kScriptNoResultObject = 8,
  kScriptNotAllowed = 11,
  kScriptFileNotFound = 12,
  kScriptDeadObject = 13,
  kScriptFailed = 14,
};

// Procedures that scripts call through an object. The object is the script's `this`.
using JVPropertyProc = HostBool(_s_JVObjectRec* object, const char* name, _s_JVValRec* value);
using JVMethodProc = HostBool(_s_JVObjectRec* object, const char* name, _s_JVObjectRec* args,
                              _s_JVValRec* result);
using JVDestructProc = HostBool(_s_JVObjectRec* object);
// 0 stops the enumeration. The value is the engine's.
using JVEnumProc = HostBool(_s_JVObjectRec* object, const char* name, _s_JVValRec* value, void* data);
using JVAdderProc = void(_s_JVContextRec* context, _s_JVObjectRec* object);
using JVInitProc = HostBool(_s_JVContextRec* context, void* data);
using JVTermProc = void(_s_JVContextRec* context, void* data);
// Answers 1. The exception is pending while it runs.
using JVReporterProc = u16(_s_JVContextRec* context, i32 line, i32 column, const char* message, void* data);

// --- Contexts and memory

// Never null.
HOST_OPERATION(JV, 1, ContextGetPrimary, _s_JVContextRec*());
// One reference for the caller.
HOST_OPERATION(JV, 2, ContextGetGlobalObject, _s_JVObjectRec*(_s_JVContextRec* context));
// Open and close a bracket; they nest. Close it on the error path too.
HOST_OPERATION(JV, 3, ContextEnter, void(_s_JVContextRec* context));
HOST_OPERATION(JV, 4, ContextLeave, void(_s_JVContextRec* context));
// Like realloc, size 0 frees. The allocator of hostQuenSupport_Malloc.
HOST_OPERATION(JV, 5, ContextAlloc, void*(_s_JVContextRec* context, void* block, u32 size));
// Calls init at once for the living context. Never withdrawn.
HOST_OPERATION(JV, 6, RegisterContextProcs,
               void(Callback<JVInitProc> init, Callback<JVTermProc> term, void* data));
// Whether the host may start scripts of documents; the table works in either case.
HOST_OPERATION(JV, 7, GetEnabled, HostBool());
HOST_OPERATION(JV, 8, SetEnabled, void(HostBool on));

// --- Values. Creators copy the content and answer null on failure.

// Undefined.
HOST_OPERATION(JV, 9, ValCreate, _s_JVValRec*(_s_JVContextRec* context, u16 own));
HOST_OPERATION(JV, 10, ValCreateBoolean, _s_JVValRec*(_s_JVContextRec* context, u16 own, HostBool value));
HOST_OPERATION(JV, 11, ValCreateInt32, _s_JVValRec*(_s_JVContextRec* context, u16 own, i32 value));
HOST_OPERATION(JV, 12, ValCreateUns32, _s_JVValRec*(_s_JVContextRec* context, u16 own, u32 value));
HOST_OPERATION(JV, 13, ValCreateDouble, _s_JVValRec*(_s_JVContextRec* context, u16 own, double value));
HOST_OPERATION(JV, 14, ValCreateString, _s_JVValRec*(_s_JVContextRec* context, u16 own, const char* string));
HOST_OPERATION(JV, 15, ValCreateText,
               _s_JVValRec*(_s_JVContextRec* context, u16 own, const _t_QSTextRec* text));
// Takes its own reference; a null object reads as null.
HOST_OPERATION(JV, 16, ValCreateObject,
               _s_JVValRec*(_s_JVContextRec* context, u16 own, _s_JVObjectRec* object));
// An object in it is shared.
HOST_OPERATION(JV, 17, ValCreateVal, _s_JVValRec*(_s_JVContextRec* context, u16 own, _s_JVValRec* source));
// Only for values created with `own` 0.
HOST_OPERATION(JV, 18, ValDestroy, void(_s_JVValRec* value));
HOST_OPERATION(JV, 19, ValGetContext, _s_JVContextRec*(_s_JVValRec* value));
// A JVValType.
HOST_OPERATION(JV, 20, ValGetType, i32(_s_JVValRec* value));
HOST_OPERATION(JV, 21, ValIsFunction, HostBool(_s_JVValRec* value));
// The getters convert any type as a script does. Integers are truncated and saturated, NaN gives 0.
HOST_OPERATION(JV, 22, ValGetBool, HostBool(_s_JVValRec* value));
HOST_OPERATION(JV, 23, ValGetDouble, double(_s_JVValRec* value));
HOST_OPERATION(JV, 24, ValGetInt32, i32(_s_JVValRec* value));
HOST_OPERATION(JV, 25, ValGetUns32, u32(_s_JVValRec* value));
// UTF-8; null when the conversion fails.
HOST_OPERATION(JV, 26, ValGetString, char*(_s_JVValRec* value, u16 own));
// FE FF, UTF-16BE, 00 00.
HOST_OPERATION(JV, 27, ValGetUCString, char*(_s_JVValRec* value, u16 own));
// A new text that the caller owns.
HOST_OPERATION(JV, 28, ValGetText, _t_QSTextRec*(_s_JVValRec* value));
// One reference, dropped by the engine with `own` 1; null when there is no object. A string or text gives a
// new String object.
HOST_OPERATION(JV, 29, ValGetObject, _s_JVObjectRec*(_s_JVValRec* value, u16 own));
HOST_OPERATION(JV, 30, ValSetBoolean, void(_s_JVValRec* value, HostBool content));
HOST_OPERATION(JV, 31, ValSetInt32, void(_s_JVValRec* value, i32 content));
HOST_OPERATION(JV, 32, ValSetUns32, void(_s_JVValRec* value, u32 content));
HOST_OPERATION(JV, 33, ValSetDouble, void(_s_JVValRec* value, double content));
HOST_OPERATION(JV, 34, ValSetString, void(_s_JVValRec* value, const char* content));
HOST_OPERATION(JV, 35, ValSetText, void(_s_JVValRec* value, const _t_QSTextRec* content));
// Takes its own reference; a null object reads as null.
HOST_OPERATION(JV, 36, ValSetObject, void(_s_JVValRec* value, _s_JVObjectRec* content));
HOST_OPERATION(JV, 37, ValSetNull, void(_s_JVValRec* value));
HOST_OPERATION(JV, 38, ValSetUndefined, void(_s_JVValRec* value));
HOST_OPERATION(JV, 39, ValSetVal, void(_s_JVValRec* destination, _s_JVValRec* source));

// --- Objects. Whoever keeps one past the bracket acquires it. Null: releases ignore it, reads answer 0.

// "Array" gives a real array, any other name a plain object that reports this class. `parent` has no effect.
HOST_OPERATION(JV, 40, ObjectCreate,
               _s_JVObjectRec*(_s_JVContextRec* context, u16 own, const char* className,
                               _s_JVObjectRec* parent));
// Inherits from `prototype`.
HOST_OPERATION(JV, 41, ObjectCreateWithProto,
               _s_JVObjectRec*(_s_JVContextRec* context, u16 own, const char* className,
                               _s_JVObjectRec* prototype));
// An array of copies, also the form of an arguments object. The caller frees the list.
HOST_OPERATION(JV, 42, ObjectCreateArrayFromVals,
               _s_JVObjectRec*(_s_JVContextRec* context, _s_JVValRec** values, i32 count, u16 own));
// One reference more, one less.
HOST_OPERATION(JV, 43, ObjectAcquire, void(_s_JVObjectRec* object));
HOST_OPERATION(JV, 44, ObjectDestroy, void(_s_JVObjectRec* object));
// The primary context for a null object.
HOST_OPERATION(JV, 45, ObjectGetContext, _s_JVContextRec*(_s_JVObjectRec* object));
// Classes and their names are the engine's.
HOST_OPERATION(JV, 46, ObjectGetClass, JVClass*(_s_JVObjectRec* object));
HOST_OPERATION(JV, 47, ClassGetName, const char*(JVClass* objectClass));
HOST_OPERATION(JV, 48, ObjectGetClassName, const char*(_s_JVObjectRec* object));
HOST_OPERATION(JV, 49, ObjectIsArrayObject, HostBool(_s_JVObjectRec* object));
// Array length, number of arguments, or what `length` holds.
HOST_OPERATION(JV, 50, ObjectGetLen, i32(_s_JVObjectRec* object));
// Runs getters. A missing property gives 1 and undefined; a getter that throws also leaves its exception
// pending.
HOST_OPERATION(JV, 51, ObjectGet, HostBool(_s_JVObjectRec* object, _s_JVValRec* key, _s_JVValRec* result));
// Runs setters. Copies the value.
HOST_OPERATION(JV, 52, ObjectSet, HostBool(_s_JVObjectRec* object, _s_JVValRec* key, _s_JVValRec* value));
HOST_OPERATION(JV, 53, ObjectDeleteProp, HostBool(_s_JVObjectRec* object, const char* name));
// Own enumerable properties, indices first; those whose getter fails are left out. The procedure may change
// the object and may raise.
HOST_OPERATION(JV, 54, ObjectEnum,
               HostBool(_s_JVObjectRec* object, Callback<JVEnumProc> procedure, void* data));
// The same with names as FE FF + UTF-16BE.
HOST_OPERATION(JV, 55, ObjectEnumUnicode,
               HostBool(_s_JVObjectRec* object, Callback<JVEnumProc> procedure, void* data));
// Native and script methods alike; null means no arguments, an object that is no array is the one argument.
HOST_OPERATION(JV, 56, ObjectCallMethod,
               HostBool(_s_JVObjectRec* object, const char* name, _s_JVObjectRec* args, _s_JVValRec* result));
HOST_OPERATION(JV, 57, ObjectPrepareResult, void(_s_JVObjectRec* object));
HOST_OPERATION(JV, 58, ObjectSetTypeName,
               void(_s_JVContextRec* context, _s_JVObjectRec* object, const char* name));
HOST_OPERATION(JV, 59, ObjectSetPropertyReadOnly,
               void(_s_JVObjectRec* object, _s_JVValRec* name, HostBool on));
// Permanent: cannot be deleted.
HOST_OPERATION(JV, 60, ObjectSetPropertyPermanent,
               void(_s_JVObjectRec* object, _s_JVValRec* name, HostBool on));
HOST_OPERATION(JV, 61, ObjectSetPropertyEnumerable,
               void(_s_JVObjectRec* object, _s_JVValRec* name, HostBool on));
HOST_OPERATION(JV, 62, ObjectGetPropertyReadOnly, HostBool(_s_JVObjectRec* object, _s_JVValRec* name));

// --- Native members and data

// One name can have a getter and a setter; a getter alone is read-only. Getters enumerate, methods do not.
HOST_OPERATION(JV, 63, ObjectSetPreciseGetProc,
               void(_s_JVObjectRec* object, const char* name, Callback<JVPropertyProc> procedure));
HOST_OPERATION(JV, 64, ObjectSetPreciseSetProc,
               void(_s_JVObjectRec* object, const char* name, Callback<JVPropertyProc> procedure));
HOST_OPERATION(JV, 65, ObjectSetPreciseCallProc,
               void(_s_JVObjectRec* object, const char* name, Callback<JVMethodProc> procedure));
// Generic getter and setter: kept, never called.
HOST_OPERATION(JV, 66, ObjectSetGetProc, void(_s_JVObjectRec* object, Callback<JVPropertyProc> procedure));
HOST_OPERATION(JV, 67, ObjectSetSetProc, void(_s_JVObjectRec* object, Callback<JVPropertyProc> procedure));
HOST_OPERATION(JV, 68, ObjectGetSetProc, Callback<JVPropertyProc>(_s_JVObjectRec* object));
// The finaliser, called once when no running script is in its way. Replaces an earlier one.
HOST_OPERATION(JV, 69, ObjectSetDestructProc,
               void(_s_JVObjectRec* object, Callback<JVDestructProc> procedure));
HOST_OPERATION(JV, 70, ObjectGetDestructProc, Callback<JVDestructProc>(_s_JVObjectRec* object));
// Pointer-wide slots that no script sees; 0 clears. The engine never frees what they point to.
HOST_OPERATION(JV, 71, ObjectSetPrivateData, void(_s_JVObjectRec* object, const char* key, void* data));
HOST_OPERATION(JV, 72, ObjectGetPrivateData, void*(_s_JVObjectRec* object, const char* key));
// Calls the adder at once for each living object of the class, then for each new one. Never withdrawn.
HOST_OPERATION(JV, 73, RegisterClientObject,
               void(Callback<JVAdderProc> adder, const char* className, void* data));

// --- Arguments and errors

// Fills the destinations of the table, by name or by position. `count`: entries supplied. On failure code 1
// and the argument's name. Strings, texts and objects are the engine's.
HOST_OPERATION(JV, 74, ParseArguments,
               HostBool(ArgSpec* specs, _s_JVContextRec* context, _s_JVObjectRec* args, i32* count,
                        i32* errorCode, const char** errorMessage));
// Null when unknown.
HOST_OPERATION(JV, 75, FindArgument, ArgSpec*(ArgSpec* specs, const char* name));
// Records the running member's error and answers 0; outside a member the error becomes pending.
HOST_OPERATION(JV, 76, RaiseMethodError,
               HostBool(_s_JVObjectRec* object, const char* member, _s_JVObjectRec* args, i32 code,
                        const char* message));
// An Error object. The private datum "QSRaiseERRORCODE" of an exception is its host code.
HOST_OPERATION(JV, 77, NewException,
               HostBool(_s_JVObjectRec* object, const char* name, const char* exceptionName,
                        const char* message, _s_JVValRec* result));
// Moves the pending exception to `result`; 0 when there is none.
HOST_OPERATION(JV, 78, GetPendingException, HostBool(_s_JVContextRec* context, _s_JVValRec* result));
// Reporters hear of each exception that no script caught.
HOST_OPERATION(JV, 79, ContextInsertErrorReporter,
               void(_s_JVContextRec* context, Callback<JVReporterProc> reporter, i32 zero, void* data));
HOST_OPERATION(JV, 80, ContextEraseErrorReporter,
               void(_s_JVContextRec* context, Callback<JVReporterProc> reporter, void* data));

// --- Events

// Its private datum "Event" is a cabinet that the event owns, for the atoms "asType" and "asName".
HOST_OPERATION(JV, 81, EventCreate, _s_JVObjectRec*(_s_JVContextRec* context, u16 own));
// Becomes the running event; takes over the creation reference.
HOST_OPERATION(JV, 82, EventPush, void(_s_JVObjectRec* event));
// Ends and frees the running event. Do it on the error path too.
HOST_OPERATION(JV, 83, EventPop, void());
// Keeps its own reference.
HOST_OPERATION(JV, 84, EventSetTargetDoc, void(_s_JVObjectRec* event, _s_JVObjectRec* doc));
// Whether the innermost event is one of these (type, name) pairs, ended by kNoAtom twice. Null pairs: the
// privileged events.
HOST_OPERATION(JV, 85, CurrentEventIsOneOf, HostBool(const Atom* pairs, HostBool flag));

// --- Scripts

// Null on a syntax error.
HOST_OPERATION(JV, 86, ScriptCreate,
               _s_JVScriptRec*(_s_JVContextRec* context, u16 own, const char* text, const char* name,
                               i32 line));
HOST_OPERATION(JV, 87, ScriptCreateFromPlatformUCSString,
               _s_JVScriptRec*(_s_JVContextRec* context, u16 own, const char16_t* text, const char* name,
                               i32 line));
HOST_OPERATION(JV, 88, ScriptDestroy, void(_s_JVScriptRec* script));
HOST_OPERATION(JV, 89, ExecCreate, JVExec*(_s_JVObjectRec* thisObject, u16 zero));
// 1 when the script ran to its end; the result is the value of its last statement.
HOST_OPERATION(JV, 90, ExecScript, i32(JVExec* exec, _s_JVScriptRec* script, _s_JVValRec* result, u16 flag));
HOST_OPERATION(JV, 91, ExecDestroy, void(JVExec* exec));
// Runs a text under this event, then frees the event.
HOST_OPERATION(JV, 92, EvaluateText,
               HostBool(void* null, const char* text, _s_JVObjectRec* event, _s_JVValRec* result, u16 one,
                        u16 zero));

// --- Documents

// The document's one Doc object, one reference for the caller. Runs no script.
HOST_OPERATION(JV, 93, DocObjFromPDDoc, _s_JVObjectRec*(_t_PDDoc* document));
// Whether a script may save there: the extension fits and the folder is writable.
HOST_OPERATION(JV, 94, CheckSavePath,
               HostBool(_t_QSFileSysRec* fileSystem, _t_QSPathNameRec* path, const char* extension));
