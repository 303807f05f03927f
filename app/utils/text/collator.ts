import { toIntlLocale } from '@/i18n/locale';

const collators = new Map<string, Intl.Collator>();

/** Compares names, with "room 2" before "room 10". Collators are kept, since making one takes longer than a sort. */
export function collator(locale: string) {
  let kept = collators.get(locale);
  if (!kept) {
    kept = new Intl.Collator(toIntlLocale(locale), { numeric: true });
    collators.set(locale, kept);
  }
  return kept;
}
