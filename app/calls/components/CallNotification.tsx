/*
 * Renders one incoming call as a bar whose main part opens the channel and whose close button
 * declines the call. The wrapper reads the caller, the name display setting, the member count and
 * the server's name by the call's own server, which needn't be the one on screen, and hands them
 * to the view as props. If the count is 0 when the bar mounts, the view requests the channel's
 * profiles; members that get into the database later change the observed count and with it the
 * text.
 */
import { type ReactNode, useEffect, useEffectEvent, useSyncExternalStore } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, Text, View } from 'react-native';
import { map, of } from 'rxjs';
import { switchToChannelById } from '@/actions/remote/channel_switch';
import { reachServer } from '@/actions/remote/gate';
import { fetchProfilesInChannel } from '@/actions/remote/user';
import { declineCall } from '@/calls/actions/decline_call';
import { ChannelType, type IncomingCall } from '@/calls/utils/records';
import { FormattedText } from '@/components/formatted/FormattedText';
import { dimsOnPress } from '@/components/press_feedback';
import { ProfileImage } from '@/components/user/ProfileImage';
import { CALL_NOTIFICATION_BAR_HEIGHT } from '@/constants/view';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { UserModel } from '@/database/models/user';
import { observeChannelMembers } from '@/database/queries/channel';
import { observeTeammateNameDisplay, observeUser } from '@/database/queries/user';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { blendColors, changeOpacity } from '@/utils/theme/color';
import { displayUsername } from '@/utils/user/user';
import { BarCloseButton } from './BarCloseButton';
import { barStyles, ON_BAR } from './bar_styles';
import { observeServerNameAmongSeveral } from './observers';

interface Props {
  incomingCall: IncomingCall;
  onCallsScreen?: boolean;
  /**
   * From the server's database or, if there is none, from the call itself.
   */
  caller?: UserModel;
  teammateNameDisplay: string;
  /** How many members the call's channel has in the database, without the user. */
  otherMembers: number;
  /** Empty if the app has only one server. */
  serverName: string;
}

function CallNotificationView({ incomingCall, onCallsScreen, caller, otherMembers, serverName, ...props }: Props) {
  const styles = getStyleSheet(useTheme());
  const intl = useIntl();
  const { serverUrl, callID: callId } = incomingCall;
  // Of a locked server only its name shows.
  const isLocked = useSyncExternalStore(SecurityManagerSingleton.watch, () =>
    SecurityManagerSingleton.isLocked(serverUrl),
  );
  // While the server is locked, its name takes the place of the caller's. The picture below then
  // gets no author, and the direct wording is used even for a group, because the other one would
  // tell the number of members.
  const name = isLocked
    ? serverName
    : displayUsername(caller, { locale: intl.locale, teammateNameDisplay: props.teammateNameDisplay });
  const open = usePreventDoubleTap(() => openChannel(incomingCall));
  useMembers(incomingCall, otherMembers);
  // React Intl calls this with the content between the `<b>` tags of the messages below, so a
  // translation decides which words are strong.
  const b = (content: ReactNode[]) => <Text style={styles.strong}>{content}</Text>;
  return (
    <View role="alert" style={[barStyles.bar, styles.bar, onCallsScreen && styles.onCallsScreen]}>
      <Pressable onPress={open} role="button" style={dimsOnPress(barStyles.main)}>
        <ProfileImage author={isLocked ? undefined : caller} size={24} url={serverUrl} />
        <View style={styles.lines}>
          <FormattedText
            {...(isLocked || incomingCall.type === ChannelType.DM ? DIRECT_INVITATION : GROUP_INVITATION)}
            numberOfLines={2}
            style={styles.invitation}
            values={{ b, name, num: otherMembers || 1 }}
          />
          {serverName !== '' && !isLocked && (
            <Text numberOfLines={1} style={barStyles.server}>
              {serverName}
            </Text>
          )}
        </View>
      </Pressable>
      <BarCloseButton onPress={() => declineCall(intl, incomingCall, callId)} />
    </View>
  );
}

/** The bar of an incoming call from any server. A press opens the call's channel but doesn't join. */
export const CallNotification = withObservables(['incomingCall'], ({ incomingCall }: Pick<Props, 'incomingCall'>) => {
  const { serverUrl, channelId, callerID, callerModel, myUserId } = incomingCall;
  // Undefined if the app holds no database for this server. The bar still shows then: each `of`
  // emits at once, with the call's own `callerModel`, an empty name setting and no members.
  const database = DatabaseManagerSingleton.serverDatabases[serverUrl]?.database;
  return {
    caller: database ? observeUser(database, callerID) : of(callerModel),
    teammateNameDisplay: database ? observeTeammateNameDisplay(database) : of(''),
    otherMembers: (database ? observeChannelMembers(database, channelId) : of([])).pipe(
      map((members) => members.filter(({ userId }) => userId !== myUserId).length),
    ),
    serverName: observeServerNameAmongSeveral(serverUrl),
  };
})(CallNotificationView);

function useMembers({ serverUrl, channelId, myUserId }: IncomingCall, otherMembers: number) {
  // An effect event reads the current count and call without making them dependencies of the
  // effect. One known member is enough to skip the request.
  const fetchUnknown = useEffectEvent(
    () => otherMembers || fetchProfilesInChannel(serverUrl, channelId, { excludeUserId: myUserId }),
  );
  // The empty list keeps a later change of the count from starting another request. `void` makes
  // the effect return nothing, since React takes a returned value for a cleanup function.
  useEffect(() => void fetchUnknown(), []);
}

async function openChannel({ serverUrl, channelId }: IncomingCall) {
  // The switch waits for the server to be reached. On a falsy answer the press ends here and the
  // channel on screen stays.
  if (await reachServer(serverUrl, 'Server Switch')) await switchToChannelById(serverUrl, channelId);
}

const DIRECT_INVITATION = {
  id: t('mobile.calls_incoming_dm'),
  defaultMessage: '<b>{name}</b> is inviting you to a call',
};
/**
 * The count leaves out only the user, not the caller. With 3 other members in the database the
 * text ends in "3 others"; with none there yet, `num` falls back to 1 and it ends in "1 other"
 * until members arrive.
 */
const GROUP_INVITATION = {
  id: t('mobile.calls_incoming_gm'),
  defaultMessage: '<b>{name}</b> is inviting you to a call with  <b>{num, plural, one {# other} other {# others}}</b>',
};

const getStyleSheet = makeStyleSheetFromTheme(({ onlineIndicator }) => ({
  bar: {
    backgroundColor: blendColors(onlineIndicator, '#000000', { ratio: 0.24 }),
    minHeight: CALL_NOTIFICATION_BAR_HEIGHT,
  },
  onCallsScreen: {
    backgroundColor: blendColors(onlineIndicator, '#000000', { ratio: 0.32 }),
    borderColor: changeOpacity(ON_BAR, 0.16),
    borderWidth: 1,
  },
  lines: { flex: 1, paddingVertical: 6 },
  invitation: { ...typography('Body', 100), color: ON_BAR },
  strong: typography('Body', 100, 'SemiBold'),
}));
