import type { IntlShape } from 'react-intl';
import { Dimensions } from 'react-native';
import { BUTTON_HEIGHT, TITLE_HEIGHT } from '@/constants/bottom_sheet';
import type { Theme } from '@/constants/preferences';
import type { ServersModel } from '@/database/models/server';
import { t } from '@/i18n/messages';
import { bottomSheet } from '@/navigation/navigation';
import { bottomSheetSnapPoint, isTablet } from '@/utils/device';
import { AddServerButton } from './AddServerButton';
import { ServerList } from './ServerList';

const SERVER_ITEM_HEIGHT = 75;
const PUSH_ALERT_TEXT_HEIGHT = 42;

export function openServerList(servers: ServersModel[], theme: Theme, intl: IntlShape) {
  return bottomSheet({
    closeButtonId: 'close-your-servers',
    title: intl.formatMessage({ id: t('your.servers'), defaultMessage: 'Your servers' }),
    renderContent: () => <ServerList servers={servers} />,
    footerComponent: isTablet() ? undefined : AddServerButton,
    snapPoints: snapPointsFor(servers, Dimensions.get('window').height),
    theme,
  });
}

/** Each signed-in server may have a warning, and has room for it. */
export function snapPointsFor(servers: readonly Pick<ServersModel, 'lastActiveAt'>[], windowHeight: number) {
  const highest = Math.ceil(windowHeight * 0.6);
  const warnings = servers.filter(({ lastActiveAt }) => lastActiveAt).length * PUSH_ALERT_TEXT_HEIGHT;
  const needed = bottomSheetSnapPoint(servers.length, SERVER_ITEM_HEIGHT) + TITLE_HEIGHT + BUTTON_HEIGHT + warnings;
  return needed < highest ? [1, needed] : [1, highest, '80%'];
}
