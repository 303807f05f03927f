import { setApart } from '@/utils/text/direction';
import { isRightToLeft } from './locale';

/** The values of a message, each set apart if it runs against the language. */
export function withNamesApart(values: object = {}, locale: string) {
  const inRightToLeft = isRightToLeft(locale);
  const entries = Object.entries(values);
  return Object.fromEntries(
    entries.map(([key, value]) => [key, typeof value === 'string' ? setApart(value, { inRightToLeft }) : value]),
  );
}
