import { Screens } from '@/constants';
import type { GlyphName } from '@/constants/glyphs';
import { t } from '@/i18n/messages';
import type { CatalogueText } from '@/utils/client_error';

export interface LaterTabTexts {
  name: string;
  title: CatalogueText;
  text: CatalogueText;
  glyph: GlyphName;
  testID: string;
}

/** The tabs whose screens aren't built yet. */
export const LATER_TABS: readonly LaterTabTexts[] = [
  {
    name: Screens.SEARCH,
    title: { id: t('screen.search.title'), defaultMessage: 'Search' },
    text: { id: t('search.not_here_yet'), defaultMessage: 'Search isn’t here yet.' },
    glyph: 'magnify',
    testID: 'tab_bar.search.tab',
  },
  {
    name: Screens.MENTIONS,
    title: { id: t('screen.mentions.title'), defaultMessage: 'Recent Mentions' },
    text: { id: t('mentions.not_here_yet'), defaultMessage: 'Recent mentions aren’t here yet.' },
    glyph: 'at',
    testID: 'tab_bar.mentions.tab',
  },
  {
    name: Screens.SAVED_MESSAGES,
    title: { id: t('screen.saved_messages.title'), defaultMessage: 'Saved Messages' },
    text: { id: t('saved_messages.not_here_yet'), defaultMessage: 'Saved messages aren’t here yet.' },
    glyph: 'bookmark-outline',
    testID: 'tab_bar.saved_messages.tab',
  },
  {
    name: Screens.ACCOUNT,
    title: { id: t('account.tab'), defaultMessage: 'Account' },
    text: { id: t('account.not_here_yet'), defaultMessage: 'Your account isn’t here yet.' },
    glyph: 'account-outline',
    testID: 'tab_bar.account.tab',
  },
];
