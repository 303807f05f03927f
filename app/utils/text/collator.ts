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

/** Plain English names, whose signs sort as their codes do. Numbers with leading zeros aren't among them. */
const PLAIN = /^([a-z .-]|0(?!\d)|[1-9]\d*(?!\d))*$/i;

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
  if (index < 0) return parts.length - otherParts.length || order(other, one); // small letters come first
  const [part = '', otherPart = ''] = [parts[index], otherParts[index]];
  const areNumbers = /^\d/.test(part) && /^\d/.test(otherPart);
  return (areNumbers && part.length - otherPart.length) || order(part, otherPart);
}

const partsOf = (name: string): string[] => name.toLowerCase().match(/\d+|\D/g) ?? [];

const order = (one: string, other: string) => Number(one > other) - Number(one < other);
