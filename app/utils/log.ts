import { cleanUrlForLogging, FILTERED } from './logged_url';

type LogLevel = 'debug' | 'info' | 'warning' | 'error';

/** Keeps one entry. Secrets are already out of its text. */
type LogSink = (level: LogLevel, text: string) => void;

let sink: LogSink = writeToConsole;

/** Where entries go from now on. Without a sink they go to the console. */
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
    // A log that fails must not take its caller along.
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
/** A word with a query or a fragment. Only the beginning of a word is tried: long ones would take too long. */
const WITH_QUERY = /(?<![^\s"<>])([^\s"<>?#]*)[?#][^\s"<>]+/g;
const USER_INFORMATION = /\/\/[^\s"/@]+@/g;
const BEARER = /\b(bearer\s+)[\w.~+/=-]+/gi;
/** A secret's name and its value: in a header, a form, JSON (also JSON in JSON), or a device's token for notifications. */
const NAMED_SECRET =
  /((?:token|authorization|cookie|password|secret|csrf|device_?id|invite_?id|-v2)\\*["']?\s*[:=]\s*)(?:(\\*)".*?(?:(?<!\\)\2"|$)|(?:(?:bearer|basic)\s+)?[^\s"',;&}]+)/gis;

function withoutSecrets(text: string) {
  return text
    .replace(API_ROUTE, (route) => cleanUrlForLogging('', route))
    .replace(WITH_QUERY, (word, start) => (/[/=]/.test(word) ? `${start}?${FILTERED}` : word))
    .replace(USER_INFORMATION, `//${FILTERED}@`)
    .replace(NAMED_SECRET, `$1${FILTERED}`)
    .replace(BEARER, `$1${FILTERED}`);
}
