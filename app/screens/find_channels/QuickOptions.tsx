/*
 * Offers buttons that lead from the channel finder to other screens. `QuickOptions` observes what
 * the current user may do in the current team and passes the answers as booleans to
 * `QuickOptionsView`, which leaves out the buttons that aren't allowed. A press closes this screen
 * first and then opens the chosen one as a modal.
 */
import { useIntl } from 'react-intl';
import { StyleSheet, View } from 'react-native';
import { combineLatest, distinctUntilChanged, map, switchMap } from 'rxjs';
import { OptionBox } from '@/components/option/OptionBox';
import { Permissions, Screens } from '@/constants';
import type { Database } from '@/database/objects/database';
import { observePermissionForTeam } from '@/database/queries/role';
import { observeCurrentTeam } from '@/database/queries/team';
import { observeCurrentUser } from '@/database/queries/user';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { showModal } from '@/navigation/navigation';
import type { ScreenFor } from '@/navigation/screen_props';
import { useTheme } from '@/theme/theme_context';
import type { CatalogueText } from '@/utils/server/client_error';
import { getImageSourceSync } from '@/utils/theme/icon_font';

interface Props {
  /** Resolves when the screen has closed. */
  close: () => Promise<void>;
  canJoinChannels: boolean;
  /**
   * Either permission is enough: with public channels denied and private ones granted, this is
   * true. It is also true while there is no current team or user, because the default for public
   * channels is true.
   */
  canCreateChannels: boolean;
}

/**
 * The modals' titles are kept as ids with default texts, since `formatMessage` only exists inside
 * the component. `open` translates them when a button is pressed.
 */
const BROWSE = { id: t('browse_channels.title'), defaultMessage: 'Browse channels' };
const WRITE = { id: t('create_direct_message.title'), defaultMessage: 'Create Direct Message' };
const CREATE = { id: t('mobile.create_channel.title'), defaultMessage: 'New channel' };

function QuickOptionsView({ close, canJoinChannels, canCreateChannels }: Props) {
  const { formatMessage } = useIntl();
  const { sidebarHeaderTextColor } = useTheme();
  // The buttons share this one guarded function. It awaits `close` before showing the modal, so
  // that the new screen isn't presented while this one is still closing. If `close` rejects, no
  // modal is opened.
  const open = usePreventDoubleTap(async (screen: ScreenFor, title: CatalogueText, props: object = {}) => {
    await close();
    await showModal(screen, formatMessage(title), { passProps: props });
  });
  // Browsing and direct messages get this close button as a prop. The screen for a new channel is
  // opened without it, so `props` falls back to an empty object there.
  const cross = { closeButton: getImageSourceSync('close', 24, sidebarHeaderTextColor) };
  return (
    <View style={styles.row}>
      {canJoinChannels && (
        <OptionBox
          iconName="globe"
          onPress={() => open(Screens.BROWSE_CHANNELS, BROWSE, cross)}
          testID="find_channels.quick_options.directory.option"
          text={formatMessage({ id: t('find_channels.directory'), defaultMessage: 'Directory' })}
        />
      )}
      <OptionBox
        iconName="account-outline"
        onPress={() => open(Screens.CREATE_DIRECT_MESSAGE, WRITE, cross)}
        testID="find_channels.quick_options.open_dm.option"
        text={formatMessage({ id: t('find_channels.open_dm'), defaultMessage: 'Open a DM' })}
      />
      {canCreateChannels && (
        <OptionBox
          iconName="plus"
          onPress={() => open(Screens.CREATE_OR_EDIT_CHANNEL, CREATE)}
          testID="find_channels.quick_options.new_channel.option"
          text={formatMessage({ id: t('find_channels.new_channel'), defaultMessage: 'New Channel' })}
        />
      )}
    </View>
  );
}

/**
 * Boxes that don't fit side by side, for instance with long translations, wrap to another line.
 * Centring keeps the row balanced when a permission hides a button.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, justifyContent: 'center', marginTop: 20 },
});

/** Buttons for browsing, creating and other things that the user may do in the current team. */
export const QuickOptions = withObservables([], ({ database }) => ({
  canJoinChannels: observePermission(database, Permissions.JOIN_PUBLIC_CHANNELS, { defaultValue: true }),
  canCreateChannels: combineLatest([
    observePermission(database, Permissions.CREATE_PUBLIC_CHANNEL, { defaultValue: true }),
    observePermission(database, Permissions.CREATE_PRIVATE_CHANNEL, { defaultValue: false }),
  ]).pipe(map((permissions) => permissions.some(Boolean))),
}))(QuickOptionsView);

/** Gives `defaultValue` while there is no current team or user. */
const observePermission = (database: Database, permission: string, { defaultValue }: { defaultValue: boolean }) =>
  combineLatest([observeCurrentTeam(database), observeCurrentUser(database)]).pipe(
    switchMap(([team, user]) => observePermissionForTeam(database, team, { user, permission, defaultValue })),
    distinctUntilChanged(),
  );
