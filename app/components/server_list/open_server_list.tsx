/*
 * Opens a bottom sheet with the list of servers. Theme and translations are parameters because
 * this is a plain function, not a component, and so can't call hooks.
 */
import type { IntlShape } from 'react-intl';
import { Dimensions } from 'react-native';
import type { Theme } from '@/constants/preferences';
import type { ServersModel } from '@/database/models/server';
import { t } from '@/i18n/messages';
import { bottomSheet } from '@/navigation/navigation';
import { isTablet } from '@/utils/device';
import { AddServerButton } from './AddServerButton';
import { ServerList } from './ServerList';
import { snapPointsFor } from './snap_points';

export function openServerList(servers: ServersModel[], theme: Theme, intl: IntlShape) {
  return bottomSheet({
    closeButtonId: 'close-your-servers',
    title: intl.formatMessage({ id: t('your.servers'), defaultMessage: 'Your servers' }),
    // The closure keeps the array passed at opening. The snap points are also computed just once,
    // from that array and the window's height at that moment.
    renderContent: () => <ServerList servers={servers} />,
    footerComponent: isTablet() ? undefined : AddServerButton,
    snapPoints: snapPointsFor(servers, Dimensions.get('window').height),
    theme,
  });
}
