/** The icons and texts for a user's status, such as "online". */
import type { MessageDescriptor } from 'react-intl';
import { General } from '@/constants';
import type { GlyphName } from '@/constants/glyphs';
import type { Theme } from '@/constants/preferences';
import { t } from '@/i18n/messages';
import { changeOpacity, colouredText } from '@/utils/theme/color';
import { secureGetFromRecord } from '@/utils/values';

/** The four statuses that a user can choose, in the order of the menu. */
export const PRESENCE_TEXTS = {
  [General.ONLINE]: { id: t('user_status.online'), defaultMessage: 'Online' },
  [General.AWAY]: { id: t('user_status.away'), defaultMessage: 'Away' },
  [General.DND]: { id: t('user_status.dnd'), defaultMessage: 'Do Not Disturb' },
  [General.OFFLINE]: { id: t('user_status.offline'), defaultMessage: 'Offline' },
} satisfies Record<string, MessageDescriptor>;

/**
 * A status that is not in the record reads as offline, which matches the last case of
 * presenceGlyph.
 */
export const presenceText = (status: string): MessageDescriptor =>
  secureGetFromRecord<MessageDescriptor>(PRESENCE_TEXTS, status) ?? PRESENCE_TEXTS.offline;

/**
 * Shape and colour both differ by status, so the icons can be told apart without seeing colours.
 */
export function presenceGlyph(status: string, theme: Theme): { name: GlyphName; color: string } {
  const look = (name: GlyphName, color: string) => ({ name, color: colouredText(color, theme.centerChannelColor) });
  if (status === General.AWAY) return look('clock', theme.awayIndicator);
  if (status === General.DND) return look('minus-circle', theme.dndIndicator);
  if (status === General.ONLINE) return look('check-circle', theme.onlineIndicator);
  // Also takes unknown statuses, so a caller never gets an empty look.
  return look('circle-outline', OFFLINE_COLOR);
}

/**
 * Does not come from the theme. It may stand below its use, because the function body runs after
 * the module has loaded.
 */
const OFFLINE_COLOR = changeOpacity('#B8B8B8', 0.64);
