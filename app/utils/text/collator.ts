import { toIntlLocale } from '@/i18n/locale';

const collators = new Map<string, Intl.Collator>();

/** Compares names in a locale's order, "room 2" before "room 10". Kept, because making one costs more than a sort. */
export function collator(locale: string) {
  let kept = collators.get(locale);
  if (!kept) {
    kept = new Intl.Collator(toIntlLocale(locale), { numeric: true });
    collators.set(locale, kept);
  }
  return kept;
}
