/*
 * Draws one server's row with its icon, names, swipe actions and the warnings below it. One handle
 * to the swipe row is shared by the actions button, the tutorial, the server actions and the
 * listener that closes the row when another opens. The time of last activity decides much of the
 * look: at 0 the server counts as signed out, so it is faded, has no unread badge and shows no
 * warnings. Trouble with the database takes the place of the warnings about push and connection.
 */
import { Platform } from '@platform/react_native/platform';
import { SwipeRow, type SwipeRowHandle } from '@platform/react_native/SwipeRow';
import { useEffect, useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, Text, View, type ViewInstance } from 'react-native';
import { Loading } from '@/components/Loading';
import { Events } from '@/constants';
import { PushProxy } from '@/constants/push_proxy';
import type { DatabaseTrouble } from '@/database/manager/trouble';
import { describeTrouble } from '@/database/manager/trouble_text';
import type { ServersModel } from '@/database/models/server';
import { subscribeServerUnreadAndMentions } from '@/database/queries/unread';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized, typography } from '@/theme/typography';
import { DeviceEvents } from '@/utils/device_events';
import { changeOpacity } from '@/utils/theme/color';
import { removeProtocol, stripTrailingSlashes } from '@/utils/url/url';
import { ActionsButton } from './ActionsButton';
import { PushWarning } from './PushWarning';
import { ServerIcon } from './ServerIcon';
import { OPTIONS_WIDTH, ServerOptions } from './ServerOptions';
import { SwipeTutorial } from './SwipeTutorial';
import { NOTHING_UNREAD, summarize } from './server_unreads';
import { UnreachableWarning } from './UnreachableWarning';
import { useServerActions } from './use_server_actions';
import { Warning } from './Warning';

interface Props {
  record: ServersModel;
  isActive: boolean;
  /**
   * Is true for rows that aren't highlighted, so that they don't show the tutorial.
   */
  isTutorialWatched: boolean;
  pushProxyStatus: string;
  /** Why the server's database can't be opened. Then nothing else is known about the server. */
  trouble?: DatabaseTrouble;
}

/** A server in the list. A press switches to it, and a swipe to the left shows further actions. */
export function ServerItemView({ record, isActive, isTutorialWatched, pushProxyStatus, trouble }: Props) {
  const intl = useIntl();
  const { url, lastActiveAt } = record;
  const styles = getStyleSheet(useTheme());
  const row = useRef<SwipeRowHandle>(null);
  // The tutorial measures this view to know what to keep bright. It holds the swipe row but not
  // the warnings, which are its siblings.
  const box = useRef<ViewInstance>(null);
  // What remains in `actions` is spread into ServerOptions, so a handler that the hook returns
  // must have the name of the prop it is meant for.
  const { isSwitching, press, ...actions } = useServerActions(record, row, { isActive });
  useClosingForOthers(url, row);

  const isSignedIn = lastActiveAt > 0;
  // The status is unknown while the database can't be opened, so without the check for trouble
  // such a server would also be blamed for its push configuration. A signed-out server isn't
  // expected to receive notifications.
  const lacksPush = isSignedIn && !trouble && pushProxyStatus !== PushProxy.PUSH_PROXY_STATUS_VERIFIED;
  // A signed-in server with trouble shows that one warning. Without trouble, the warnings about
  // push and about the connection are independent and can appear together.
  return (
    <>
      <View ref={box} style={styles.place}>
        <SwipeRow
          ref={row}
          actions={<ServerOptions isSignedIn={isSignedIn} {...actions} />}
          actionsWidth={OPTIONS_WIDTH}
          onOpen={() => DeviceEvents.emit(Events.SWIPEABLE, url)}
        >
          <View style={[styles.box, isActive && styles.active]}>
            <Pressable
              role="button"
              aria-current={isActive}
              onPress={press}
              style={({ pressed }) => [styles.row, isActive && styles.activeRow, pressed && styles.pressed]}
              testID={`server_item.${url}`}
            >
              {isSwitching ? <Spinner /> : <RowIcon server={record} isActive={isActive} />}
              <Names server={record} lacksPush={lacksPush} />
            </Pressable>
            <ActionsButton onPress={() => row.current?.open()} />
          </View>
        </SwipeRow>
      </View>
      {lacksPush && <PushWarning status={pushProxyStatus} />}
      {isSignedIn &&
        (trouble ? <Warning text={describeTrouble(trouble, intl)} /> : <UnreachableWarning serverUrl={url} />)}
      {!isTutorialWatched && <SwipeTutorial box={box} row={row} />}
    </>
  );
}

/** Closes this row when another one is opened. */
function useClosingForOthers(url: string, row: { current: SwipeRowHandle | null }) {
  // Rows don't know each other, so they talk through a device event: the opened row emits its URL,
  // and each mounted row hears it.
  useEffect(() => {
    const subscription = DeviceEvents.addListener(Events.SWIPEABLE, (opened) => {
      // The row that was opened hears its own event too and must stay open, hence the comparison.
      if (opened !== url) row.current?.close();
    });
    return () => subscription.remove();
  }, [url, row]);
}

/**
 * Stands in for RowIcon while the app switches to this server. Its width of 40 and right margin of
 * 10 add up to the icon's 50, so the names don't jump sideways when one replaces the other.
 */
function Spinner() {
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const size = Platform.select({ ios: 'small', default: 'large' } as const);
  return <Loading color={theme.buttonBg} size={size} containerStyle={styles.spinner} />;
}

/**
 * Shows the icon with its unread badge, and for a signed-out server a small alert sign over the
 * faded icon. The sign is a sibling of the icon, so it isn't faded along with it.
 */
function RowIcon({ server, isActive }: { server: ServersModel; isActive: boolean }) {
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const isSignedIn = server.lastActiveAt > 0;
  // Passing 0 for the active server keeps the hook from subscribing, so the server on screen has
  // no badge.
  const { mentions, isUnread } = useUnreads(server.url, isActive ? 0 : server.lastActiveAt);
  return (
    <>
      <ServerIcon
        hasUnreads={isUnread}
        mentionCount={mentions}
        size={36}
        iconColor={changeOpacity(theme.centerChannelColor, 0.56)}
        badgeBackgroundColor={theme.buttonBg}
        badgeBorderColor={theme.centerChannelBg}
        badgeColor={theme.buttonColor}
        badgeStyle={styles.badge}
        unreadStyle={styles.dot}
        style={[styles.icon, !isSignedIn && styles.faded]}
      />
      {!isSignedIn && (
        <View style={styles.signedOut}>
          <GlimmarkIcon name="alert-circle-outline" size={18} color={changeOpacity(theme.centerChannelColor, 0.64)} />
        </View>
      )}
    </>
  );
}

/** Returns the unread messages of a server. There are none to read if it was never active. */
function useUnreads(serverUrl: string, lastActiveAt: number) {
  const [summary, setSummary] = useState(NOTHING_UNREAD);
  useEffect(() => {
    // A time of 0 stands for a signed-out server or, as RowIcon passes it, for the active one.
    // Nothing is subscribed then, and the summary stays at NOTHING_UNREAD.
    if (!lastActiveAt) return;
    const subscription = subscribeServerUnreadAndMentions(serverUrl, (state) => setSummary(summarize(state)));
    // The reset matters when a row becomes active or signed out: the next run of the effect
    // returns early, and the old counts would otherwise stay on the badge. The subscription may be
    // missing, hence the `?.`.
    return () => {
      subscription?.unsubscribe();
      setSummary(NOTHING_UNREAD);
    };
  }, [serverUrl, lastActiveAt]);
  return summary;
}

/**
 * Shows the name above the address, each cut to one line, with an alert sign beside the name if
 * push is lacking.
 */
function Names({ server, lacksPush }: { server: ServersModel; lacksPush: boolean }) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const { displayName, url, lastActiveAt } = server;
  // A server whose display name is just its URL would show its address twice, so it gets a generic
  // name instead.
  const isUnnamed = displayName === url;
  return (
    <View style={[styles.names, !lastActiveAt && styles.faded]}>
      <View style={styles.firstLine}>
        <Text numberOfLines={1} style={styles.name}>
          {isUnnamed ? formatMessage({ id: t('servers.default'), defaultMessage: 'Default Server' }) : displayName}
        </Text>
        {lacksPush && <GlimmarkIcon name="alert-outline" size={14} color={theme.errorTextColor} style={styles.alert} />}
      </View>
      <Text numberOfLines={1} style={styles.address}>
        {removeProtocol(stripTrailingSlashes(url))}
      </Text>
    </View>
  );
}

/**
 * Some numbers depend on each other. The active row's radius of 5 is the box's 8 less the border
 * of 3, so the corners stay concentric, and the sign's radius of 9 is half its size, which makes
 * it round. A `minWidth` of 0 on the row and names lets long text shrink and be cut, while
 * `flexShrink` on the name leaves room for the alert sign.
 */
const getStyleSheet = makeStyleSheetFromTheme((theme) => ({
  place: { marginBottom: 12 },
  box: {
    backgroundColor: changeOpacity(theme.centerChannelColor, 0.04),
    borderRadius: 8,
    flexDirection: 'row',
    height: textSized(72),
  },
  active: { borderColor: theme.sidebarTextActiveBorder, borderWidth: 3 },
  row: { alignItems: 'center', borderRadius: 8, flex: 1, flexDirection: 'row', minWidth: 0, paddingLeft: 18 },
  // Less by the border's width, so that its text lines up with that of the others.
  activeRow: { borderRadius: 5, paddingLeft: 15 },
  pressed: { backgroundColor: changeOpacity(theme.centerChannelColor, 0.16) },
  faded: { opacity: 0.5 },

  icon: { height: 72, justifyContent: 'center', width: 50 },
  spinner: { alignItems: 'center', height: 40, justifyContent: 'center', marginRight: 10, width: 40 },
  badge: { left: 18, top: -5 },
  dot: { left: 25, top: -2 },
  signedOut: {
    alignItems: 'center',
    backgroundColor: theme.centerChannelBg,
    borderRadius: 9,
    height: 18,
    justifyContent: 'center',
    left: 42,
    position: 'absolute',
    top: 11,
    width: 18,
  },

  names: { flex: 1, marginLeft: 14, marginRight: 14, minWidth: 0 },
  firstLine: { alignItems: 'center', flexDirection: 'row' },
  name: { ...typography('Body', 200, 'SemiBold'), color: theme.centerChannelColor, flexShrink: 1 },
  alert: { marginLeft: 7 },
  address: { ...typography('Body', 75), color: changeOpacity(theme.centerChannelColor, 0.72) },
}));
