import { navigationView } from '@platform/navigation/navigation';
import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { setPageLanguage } from '@platform/text/texts';
import { type ReactNode, useEffect, useState } from 'react';
import { RawIntlProvider } from 'react-intl';
import { distinctUntilChanged, map } from 'rxjs';
import { observeCurrentUser } from '@/database/queries/user';
import { getSpokenLocale, getTranslations, loadTranslation } from '@/i18n/catalogues';
import { DEFAULT_LOCALE } from '@/i18n/locale';
import { getIntlShape } from '@/i18n/messages';
import { withObservables } from './with_observables';

/** Languages whose catalogue is here. */
const ready = new Set(['en']);

/** Speaks a language to everything inside. While its catalogue loads, the language before it stays. */
export function LocaleProvider({ locale, children }: { locale: string; children: ReactNode }) {
  const [spoken, setSpoken] = useState(ready.has(locale) ? locale : undefined);

  useEffect(() => {
    let isWanted = true;
    loadTranslation(locale).then(() => {
      ready.add(locale);
      if (isWanted) setSpoken(locale);
    });
    return () => {
      isWanted = false;
    };
  }, [locale]);

  useLanguageOfPage(spoken);

  if (!spoken) return null;
  return <RawIntlProvider value={getIntlShape(spoken)}>{children}</RawIntlProvider>;
}

/** The page speaks the language of the screen on top, whenever this one comes there. */
function useLanguageOfPage(locale?: string) {
  const isInFront = useIsInFront();
  useEffect(() => {
    if (!locale) return;
    const speak = () => isInFront() && setPageLanguage(getSpokenLocale(locale), getTranslations(locale));
    speak();
    return navigationView.watch(speak);
  }, [locale, isInFront]);
}

/** Speaks the current user's language, or the device's where the user has chosen none. */
export const UserLocaleProvider = withObservables([], ({ database }) => ({
  locale: observeCurrentUser(database).pipe(
    map((user) => user?.locale || DEFAULT_LOCALE),
    distinctUntilChanged(),
  ),
}))(LocaleProvider);
