/*
 * Lays out the account tab: the user's picture and names above the options, and on a tablet a pane
 * beside them. `AccountScreen` observes the user and two config values in the database and hands
 * them to `AccountView`, which is drawn anew when they change. Rows and pane are not connected by
 * props here: a row emits an event, and the pane listens for it.
 */
import { ScrollView, View } from 'react-native';
import { TABLET_SIDEBAR_WIDTH } from '@/constants/view';
import type { UserModel } from '@/database/models/user';
import { observeAreCustomStatusesEnabled, observeConfigBooleanValue } from '@/database/queries/config';
import { observeCurrentUser } from '@/database/queries/user';
import { useIsTablet, useSafeAreaInsets } from '@/hooks/device';
import { withObservables } from '@/hooks/with_observables';
import { useTabMove } from '@/screens/home/use_tab_move';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';
import { AccountOptions } from './AccountOptions';
import { AccountTabletView } from './AccountTabletView';
import { AccountUserInfo } from './AccountUserInfo';

interface Props {
  /**
   * While there is no user the whole column is left out, but a tablet still shows the pane.
   */
  currentUser?: UserModel;
  enableCustomUserStatuses: boolean;
  showFullName: boolean;
}

function AccountView({ currentUser: user, enableCustomUserStatuses, showFullName }: Props) {
  const styles = getStyleSheet(useTheme());
  const isTablet = useIsTablet();
  // The top inset is applied to each column and not to the frame, so that the pane's own
  // background reaches the upper edge of the window.
  const { top, left, right } = useSafeAreaInsets();
  return (
    <View style={[styles.tab, { paddingLeft: left, paddingRight: right }]} testID="account.screen">
      <View style={[styles.columns, useTabMove()]}>
        {user && (
          <ScrollView
            alwaysBounceVertical={false}
            contentContainerStyle={styles.content}
            style={[{ marginTop: top }, isTablet && styles.sidebar]}
          >
            <AccountUserInfo {...{ user, showFullName }} />
            <AccountOptions {...{ user, enableCustomUserStatuses }} />
          </ScrollView>
        )}
        {isTablet && (
          <View style={[styles.pane, { paddingTop: top }]}>
            <AccountTabletView />
          </View>
        )}
      </View>
    </View>
  );
}

/** The tab with the user's status, profile and settings, and with logging out. */
export const AccountScreen = withObservables([], ({ database }) => ({
  currentUser: observeCurrentUser(database),
  enableCustomUserStatuses: observeAreCustomStatusesEnabled(database),
  showFullName: observeConfigBooleanValue(database, 'ShowFullName'),
}))(AccountView);

/**
 * `sidebar` keeps a fixed width and `pane` takes the rest. `content` grows to the height of the
 * scroll view, which lets the panel of options reach the bottom even when its rows are few.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor, sidebarBg }) => ({
  tab: { backgroundColor: sidebarBg, flex: 1, overflow: 'hidden' },
  columns: { flex: 1, flexDirection: 'row' },
  sidebar: { flexBasis: TABLET_SIDEBAR_WIDTH, flexGrow: 0 },
  content: { flexGrow: 1 },
  pane: {
    backgroundColor: centerChannelBg,
    borderLeftColor: changeOpacity(centerChannelColor, 0.16),
    borderLeftWidth: 1,
    flex: 1,
  },
}));
