// What scripts expect of the language and the engine doesn't have, written in the language itself.
#pragma once

namespace host::script {

inline constexpr char kPrelude[] = R"js(
(function (global) {
  'use strict';
  var apply = Reflect.apply, construct = Reflect.construct, exec = RegExp.prototype.exec;
  var stringify = JSON.stringify;
  var EngineDate = Date, engineParse = Date.parse, utc = Date.UTC, getTime = Date.prototype.getTime;

  // These lead to the entries that the host hides in objects, and to their finalisers.
  delete global.Duktape;
  delete global.CBOR;
  delete global.Proxy;

  var months = ['January', 'February', 'March', 'April', 'May', 'June', 'July', 'August', 'September',
                'October', 'November', 'December'];
  var form = new RegExp('^\\s*(\\d{1,2}) (' + months.join('|') +
                        ') (\\d{4}) (\\d\\d):(\\d\\d):(\\d\\d)(?: (GMT|[+-]\\d{4}))?\\s*$');

  // '5 March 2004 13:45:10' with 'GMT', '+0130', '-0500' or, for local time, nothing behind it.
  function parse(text) {
    text = String(text);
    var found = apply(exec, form, [text]);
    if (!found) return engineParse(text);
    var fields = [+found[3], months.indexOf(found[2]), +found[1], +found[4], +found[5], +found[6]];
    var zone = found[7];
    if (!zone) return apply(getTime, construct(EngineDate, fields), []);
    var time = apply(utc, EngineDate, fields);
    if (zone === 'GMT') return time;
    var minutes = +zone.slice(1, 3) * 60 + +zone.slice(3);
    return time + (zone.charAt(0) === '-' ? minutes : -minutes) * 60000;
  }

  global.Date = function Date(year, month, day, hours, minutes, seconds, milliseconds) {
    if (!new.target) return EngineDate();
    var given = arguments;
    if (given.length === 1 && (typeof year === 'string' || year instanceof String)) given = [parse(year)];
    return construct(EngineDate, given);
  };
  global.Date.prototype = EngineDate.prototype;
  function hidden(object, name, value) {
    Object.defineProperty(object, name, {value: value, writable: true, configurable: true, enumerable: false});
  }
  hidden(global, 'Date', global.Date);
  hidden(global.Date, 'parse', parse);
  hidden(global.Date, 'UTC', utc);
  hidden(global.Date, 'now', EngineDate.now);
  hidden(EngineDate.prototype, 'constructor', global.Date);

  hidden(Object.prototype, 'toSource', function toSource() { return '(' + stringify(this) + ')'; });
})(this);
)js";

}  // namespace host::script
