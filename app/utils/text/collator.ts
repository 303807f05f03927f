import { toIntlLocale } from '@/i18n/locale';

interface Collator {
  compare(one: string, other: string): number;
}

const collators = new Map<string, Collator>();

/** Compares names, with "room 2" before "room 10". */
export function collator(locale: string): Collator {
  const kept = collators.get(locale) ?? (/^en(-\w\w)?$/.test(locale) ? withoutIntl(locale) : fromIntl(locale));
  collators.set(locale, kept);
  return kept;
}

const fromIntl = (locale: string) => new Intl.Collator(toIntlLocale(locale), { numeric: true });

/** Names in ASCII. Those with a number that begins with zeros aren't among them. */
const PLAIN = /^([ -/:-~]|0(?!\d)|[1-9]\d*(?!\d))*$/;
const ORDER = ` _-,;:!?.'"()[]{}@*/\\&#%\`^+<=>|~$0123456789abcdefghijklmnopqrstuvwxyz`;

/** Gives the same order, but a slow phone needs 30 ms to make the first `Intl.Collator`, and few names need one. */
function withoutIntl(locale: string): Collator {
  let intl: Collator | undefined;
  return {
    compare(one, other) {
      if (PLAIN.test(one) && PLAIN.test(other)) return comparePlain(one, other);
      intl ??= fromIntl(locale);
      return intl.compare(one, other);
    },
  };
}

function comparePlain(one: string, other: string): number {
  const [parts, otherParts] = [partsOf(one), partsOf(other)];
  const index = parts.findIndex((part, index) => part !== otherParts[index]);
  if (index < 0) return parts.length - otherParts.length || compareCodes(other, one); // small letters come first
  const [part = '', otherPart = ''] = [parts[index], otherParts[index]];
  const areNumbers = /^\d/.test(part) && /^\d/.test(otherPart);
  if (areNumbers) return part.length - otherPart.length || compareCodes(part, otherPart);
  return rank(part) - rank(otherPart);
}

const partsOf = (name: string): string[] => name.toLowerCase().match(/\d+|\D/g) ?? [];

const compareCodes = (one: string, other: string) => Number(one > other) - Number(one < other);

/** The end of a name comes first. */
const rank = (part: string) => (part ? ORDER.indexOf(part.charAt(0)) : -1);
