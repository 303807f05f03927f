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
    name: Screens.ACCOUNT,
    title: { id: t('account.tab'), defaultMessage: 'Account' },
    text: { id: t('account.not_here_yet'), defaultMessage: 'Your account isn’t here yet.' },
    glyph: 'account-outline',
    testID: 'tab_bar.account.tab',
  },
];
