import { cleanUrlForLogging, FILTERED } from './logged_url';

type LogLevel = 'debug' | 'info' | 'warning' | 'error';

/** Stores or shows one log entry. `log` has already removed secrets from its text. */
type LogSink = (level: LogLevel, text: string) => void;

let sink: LogSink = writeToConsole;

/** Sets where log entries go. Without an argument they go to the console. */
export function setLogSink(next: LogSink = writeToConsole) {
  sink = next;
}

export const logDebug = (message: string, ...values: unknown[]) => log('debug', message, values);
export const logInfo = (message: string, ...values: unknown[]) => log('info', message, values);
export const logWarning = (message: string, ...values: unknown[]) => log('warning', message, values);
export const logError = (message: string, ...values: unknown[]) => log('error', message, values);

function log(level: LogLevel, message: string, values: unknown[]) {
  try {
    sink(level, withoutSecrets([message, ...values].map(textOf).join(' ')));
  } catch {
    // A failure to log must not become a failure of the caller.
  }
}

function writeToConsole(level: LogLevel, text: string) {
  console[level === 'warning' ? 'warn' : level](text);
}

function textOf(value: unknown): string {
  if (typeof value === 'string') return value;
  if (value instanceof Error) return `${value.name}: ${value.message}`;
  try {
    return JSON.stringify(value, (_key, inner) => (inner instanceof Error ? textOf(inner) : inner)) ?? String(value);
  } catch {
    return String(value);
  }
}

const API_ROUTE = /\/api\/v4\/[^\s"<>]*[^\s"<>.,:;)]/g;
/** A word with a query or a fragment. Matching starts only where a word does, or long words would take too long. */
const WITH_QUERY = /(?<![^\s"<>])([^\s"<>?#]*)[?#][^\s"<>]+/g;
const USER_INFORMATION = /\/\/[^\s"/@]+@/g;
const BEARER = /\b(bearer\s+)[\w.~+/=-]+/gi;
/** A secret's name and value, in a header, a form or JSON (also JSON within JSON), or a device's push token. */
const NAMED_SECRET =
  /((?:token|authorization|cookie|password|secret|csrf|device_?id|invite_?id|-v2)\\*["']?\s*[:=]\s*)(?:(\\*)".*?(?:(?<!\\)\2"|$)|(?:(?:bearer|basic)\s+)?[^\s"',;&}]+)/gis;

/** What each of these needs. This is found at once, while a phone takes 10 ms to prepare the others. */
const SUSPECT = /[/?#:=]|bearer/i;

function withoutSecrets(text: string) {
  if (!SUSPECT.test(text)) return text;
  return text
    .replace(API_ROUTE, (route) => cleanUrlForLogging('', route))
    .replace(WITH_QUERY, (word, start) => (/[/=]/.test(word) ? `${start}?${FILTERED}` : word))
    .replace(USER_INFORMATION, `//${FILTERED}@`)
    .replace(NAMED_SECRET, `$1${FILTERED}`)
    .replace(BEARER, `$1${FILTERED}`);
}
