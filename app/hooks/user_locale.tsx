import { Navigation, navigationView } from '@platform/navigation/navigation';
import { useIsInFront, useOwnScreen } from '@platform/navigation/use_is_in_front';
import { useMissingPart } from '@platform/navigation/whole_view';
import { setPageLanguage } from '@platform/text/texts';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { RawIntlProvider } from 'react-intl';
import { distinctUntilChanged, map } from 'rxjs';
import { observeCurrentUser } from '@/database/queries/user';
import { getSpokenLocale, getTranslations, loadTranslation } from '@/i18n/catalogues';
import { DEFAULT_LOCALE } from '@/i18n/locale';
import { getIntlShape } from '@/i18n/messages';
import { useAsOfNow } from './use_as_of_now';
import { withObservables } from './with_observables';

/** Languages whose texts are loaded. */
const ready = new Set(['en']);

/** Provides the texts of a language. While they load, those of the language before it stay. */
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
  useLanguageOfTitle(spoken);
  useMissingPart(!spoken);

  const intl = useAsOfNow(() => spoken && getIntlShape(spoken));

  if (!intl) return null;
  return <RawIntlProvider value={intl}>{children}</RawIntlProvider>;
}

/** Sets the page's language to this screen's, whenever this screen comes to the front. */
function useLanguageOfPage(locale?: string) {
  const isInFront = useIsInFront();
  useEffect(() => {
    if (!locale) return;
    const speak = () => isInFront() && setPageLanguage(getSpokenLocale(locale), getTranslations(locale));
    speak();
    return navigationView.watch(speak);
  }, [locale, isInFront]);
}

/**
 * Translates the screen's title when the language changes. The title was set as a text without an id, so its id is
 * looked up by the text.
 */
function useLanguageOfTitle(locale = '') {
  const ownScreen = useOwnScreen();
  const lastLocale = useRef(locale);
  useEffect(() => {
    const last = lastLocale.current;
    lastLocale.current = locale;
    const screen = last && last !== locale ? ownScreen() : undefined;
    const title = screen?.options.topBar?.title?.text;
    if (!title) return;
    const [old, texts] = [getTranslations(last), getTranslations(locale)];
    const text = texts[Object.keys(texts).find((id) => old[id] === title && texts[id]) ?? ''];
    if (text) Navigation.mergeOptions(screen.id, { topBar: { title: { text } } });
  }, [locale, ownScreen]);
}

/** Provides the texts in the current user's language, or in the device's if the user has chosen none. */
export const UserLocaleProvider = withObservables([], ({ database }) => ({
  locale: observeCurrentUser(database).pipe(
    map((user) => user?.locale || DEFAULT_LOCALE),
    distinctUntilChanged(),
  ),
}))(LocaleProvider);
