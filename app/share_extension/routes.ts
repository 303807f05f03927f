/*
 * Opens the lists of servers and channels above the share and leads back from them.
 */
import { Navigation } from '@platform/navigation/navigation';
import { getIntlShape, t } from '@/i18n/messages';

export const SHARE = 'Share';

const titles = {
  Servers: { id: t('share_extension.servers_screen.title'), defaultMessage: 'Select server' },
  Channels: { id: t('share_extension.channels_screen.title'), defaultMessage: 'Select channel' },
};

/** Opens a list above the share, unless another one is open. */
export function openPicker(name: keyof typeof titles) {
  // An open list is first in `openIds`, so a second press adds no other.
  if (Navigation.openIds()[0] !== SHARE) return;
  void Navigation.push({ name, options: { topBar: { title: { text: getIntlShape().formatMessage(titles[name]) } } } });
}

/**
 * Goes back by id, to the screen that `showRoot` opened.
 */
export const returnToShare = () => Navigation.popTo(SHARE);
