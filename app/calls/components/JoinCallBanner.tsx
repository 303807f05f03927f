/*
 * Shows the call of a channel with buttons to join and to decline it, and turns into a sign of
 * progress while joining. The wrapper derives the props from the calls state and the database;
 * `JoinCallBannerView` combines them with the global `joining` record into three looks: open, full
 * and joining. Joining takes precedence over full. A press on the main part joins or explains the
 * limit, and the close button gives up or declines, depending on the look.
 */
import { useIntl } from 'react-intl';
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native';
import { distinctUntilChanged, map, switchMap } from 'rxjs';
import { declineCall } from '@/calls/actions/decline_call';
import { giveUpOfferedCall, joinOfferedCall } from '@/calls/actions/join_flow';
import { observeCallsState } from '@/calls/state/stores';
import { showLimitRestrictedAlert } from '@/calls/utils/alerts';
import { DefaultCall, isAt } from '@/calls/utils/records';
import { idsAreEqual, userIds } from '@/calls/utils/sessions';
import { FormattedRelativeTime } from '@/components/formatted/FormattedRelativeTime';
import { FormattedText } from '@/components/formatted/FormattedText';
import { dimsOnPress } from '@/components/press_feedback';
import { UserAvatarsStackView } from '@/components/user/UserAvatarsStackView';
import { Screens } from '@/constants';
import { JOIN_CALL_BAR_HEIGHT } from '@/constants/view';
import type { UserModel } from '@/database/models/user';
import { queryUsersById } from '@/database/queries/user';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { serverNow } from '@/state/server_clock';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import { BarCloseButton } from './BarCloseButton';
import { barStyles, ON_BAR } from './bar_styles';
import { type LimitRestrictedInfo, observeIsCallLimitRestricted } from './observers';
import { useGlobalCallsState } from './use_call_stores';

interface Props {
  serverUrl: string;
  channelId: string;
  /**
   * Needed for declining, which names the very call; joining goes by the server and channel alone.
   */
  callId: string;
  /**
   * May be empty, for instance before the users are in the database; the stack of avatars is then
   * left out.
   */
  userModels: readonly UserModel[];
  channelCallStartTime: number;
  limitRestrictedInfo: LimitRestrictedInfo;
}

function JoinCallBannerView({ serverUrl, channelId, callId, userModels, limitRestrictedInfo, ...props }: Props) {
  const intl = useIntl();
  const place = { serverUrl, channelId };
  // Compares server and channel, so joining a call elsewhere doesn't change this banner.
  const isJoining = isAt(useGlobalCallsState().joining, place);
  // The user's own session counts towards the limit too. With a limit of 8 and seven sessions,
  // one's own makes eight and sets `limitRestricted`; without the second condition the banner
  // could turn grey and report a full call to the very user who is getting in.
  const isFull = limitRestrictedInfo.limitRestricted && !isJoining;
  // A full banner can still be pressed, and then explains the limit instead of joining.
  const join = () => (isFull ? showLimitRestrictedAlert(limitRestrictedInfo, intl) : joinOfferedCall(intl, place));
  return (
    <View style={[barStyles.bar, styles.bar, isFull && styles.full]}>
      <View role={isJoining ? 'status' : undefined} style={styles.main}>
        {/* The same button before and after, so that Enter pressed twice doesn't reach the next one. */}
        <Pressable aria-disabled={isJoining} onPress={join} role="button" style={dimsOnPress(barStyles.main)}>
          {isJoining ? (
            <ActivityIndicator color={ON_BAR} size={18} />
          ) : (
            <GlimmarkIcon color={ON_BAR} name="phone-in-talk" size={18} />
          )}
          <FormattedText {...(isJoining ? JOINING : JOIN)} style={styles.join} />
          {isFull && (
            <FormattedText
              id={t('mobile.calls_limit_reached')}
              defaultMessage="Participant limit reached"
              numberOfLines={1}
              style={[styles.note, styles.limit]}
            />
          )}
          {!isFull && !isJoining && (
            <FormattedRelativeTime
              numberOfLines={1}
              style={styles.note}
              updateIntervalInSeconds={1}
              value={props.channelCallStartTime}
            />
          )}
        </Pressable>
      </View>
      {userModels.length > 0 && !isJoining && (
        <UserAvatarsStackView
          channelId={channelId}
          location={Screens.CHANNEL}
          style={styles.avatars}
          users={userModels}
        />
      )}
      {/* Two buttons, so that whoever presses twice to give up doesn't decline the call as well. */}
      {isJoining ? (
        <BarCloseButton key="give up" keepsBar onPress={giveUpOfferedCall} />
      ) : (
        <BarCloseButton key="decline" onPress={() => declineCall(intl, place, callId)} />
      )}
    </View>
  );
}

/** The banner that invites the user to join the call of the channel on screen. */
export const JoinCallBanner = withObservables(['serverUrl', 'channelId'], ({ database, serverUrl, channelId }) => {
  // Without a call in the channel, `DefaultCall` stands in, so the pipes below needn't handle
  // undefined. Each of them lets through only changes of its own part. The ids are compared by
  // content, because a list built anew is never identical to the last one, and every change of the
  // call would repeat the query. For the start time the order matters: repeated zeros are dropped
  // before `serverNow` is read, so a missing start time gets one fixed moment instead of a new one
  // with every change.
  const call = observeCallsState(serverUrl).pipe(map(({ calls }) => calls[channelId] ?? DefaultCall));
  return {
    callId: call.pipe(
      map(({ id }) => id),
      distinctUntilChanged(),
    ),
    userModels: call.pipe(
      map(({ sessions }) => userIds(Object.values(sessions))),
      distinctUntilChanged(idsAreEqual),
      switchMap((ids) => queryUsersById(database, ids).observeWithColumns(['last_picture_update'])),
    ),
    channelCallStartTime: call.pipe(
      map(({ startTime }) => startTime),
      distinctUntilChanged(),
      map((startTime) => startTime || serverNow(serverUrl)),
    ),
    limitRestrictedInfo: observeIsCallLimitRestricted(serverUrl, channelId),
  };
})(JoinCallBannerView);

/**
 * These two alternate within one button, and the icon changes along with them.
 */
const JOIN = { id: t('mobile.calls_join_call'), defaultMessage: 'Join call' };
const JOINING = { id: t('mobile.calls_joining'), defaultMessage: 'Joining...' };

/**
 * `full` must come after `bar` in the list of styles, as its grey replaces the green. `note` takes
 * the width that the label leaves free, and `limit` moves its text to the far end, next to the
 * close button.
 */
const styles = StyleSheet.create({
  bar: { backgroundColor: '#339970', minHeight: JOIN_CALL_BAR_HEIGHT },
  full: { backgroundColor: '#5c606b' },
  main: { flex: 1, flexDirection: 'row' },
  join: { ...typography('Body', 100, 'SemiBold'), color: ON_BAR },
  note: { ...typography('Body', 75), color: changeOpacity(ON_BAR, 0.88), flex: 1 },
  limit: { textAlign: 'right' },
  avatars: { alignSelf: 'stretch', paddingLeft: 8 },
});
