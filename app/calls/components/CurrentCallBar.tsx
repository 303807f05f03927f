/*
 * Feeds the bar of the current call and decides what its buttons do. `CurrentCallBar` turns the
 * stores and the database of the call's own server into props; `CallBarWithMessages` adds the lock
 * state and the handlers and hands them to `CurrentCallBarView` for drawing. Opening the call goes
 * through `unlock` first, and so does unmuting while the server is locked, whereas muting and
 * leaving don't. Dismissing one of the message bars calls an action on the current call.
 */
import type { ScreenOptions } from '@platform/navigation/screen_options';
import { useSyncExternalStore } from 'react';
import { useIntl } from 'react-intl';
import { combineLatest, distinctUntilChanged, map, of, switchMap } from 'rxjs';
import { setCallQualityAlertDismissed, setMicPermissionsErrorDismissed } from '@/calls/actions/current_call';
import { unmuteMyself } from '@/calls/actions/join';
import { observeGlobalCallsState } from '@/calls/state/stores';
import { CALL } from '@/calls/utils/texts';
import { makeCallsTheme } from '@/calls/utils/theme';
import { Screens } from '@/constants';
import { MessageBarType } from '@/constants/calls';
import type { Theme } from '@/constants/preferences';
import { observeChannel } from '@/database/queries/channel';
import { observeTeammateNameDisplay } from '@/database/queries/user';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { withObservables } from '@/hooks/with_observables';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { openOverForm } from '@/navigation/navigation';
import { allOrientations } from '@/navigation/navigation_options';
import { useTheme } from '@/theme/theme_context';
import { isDMorGM } from '@/utils/channel/channel';
import { type CallBarValues, CurrentCallBarView } from './CurrentCallBarView';
import { MessageBar } from './MessageBar';
import { MicrophoneBar } from './MicrophoneBar';
import {
  observeCallDatabase,
  observeCurrentSessionsDict,
  observeFromCurrentCall,
  observeServerNameAmongSeveral,
} from './observers';
import { useLeaveCall } from './use_leave_call';
import { useMuteSwitch } from './use_mute_switch';
import { usePermissionsChecker } from './use_permissions_checker';
import { useRecordingNotices } from './use_recording_notices';

/**
 * The two flags decide about the message bars and stay here; the rest goes on to the view as it
 * is.
 */
interface Props extends CallBarValues {
  isMicErrorDismissed: boolean;
  isQualityPoor: boolean;
}

function CallBarWithMessages({ isMicErrorDismissed, isQualityPoor, ...values }: Props) {
  const title = useIntl().formatMessage(CALL);
  const theme = useTheme();
  const { serverUrl, isMuted } = values;
  // The snapshot is taken for the call's server, which needn't be the one on screen. It must stay
  // cheap and return a plain value, since React calls it on every render and compares the results.
  const isLocked = useSyncExternalStore(SecurityManagerSingleton.watch, () =>
    SecurityManagerSingleton.awaitsUnlock(serverUrl),
  );
  const unlock = () => SecurityManagerSingleton.authenticateWithBiometricsIfNeeded(serverUrl);
  // The call screen opens only if `unlock` resolves to a true value; otherwise the press has no
  // further effect.
  const open = usePreventDoubleTap(async () => {
    if (await unlock()) await openOverForm(Screens.CALL, title, { options: callScreenOptions(theme) });
  });
  // Isn't put behind `unlock`, so that one can hang up while the server is locked.
  const leave = useLeaveCall();
  const toggleMute = useMuteSwitch(isMuted);
  // Serves the one case in which a press would open the microphone of a locked server. With
  // `isLocked` and `isMuted` both true, the button asks for the unlock and then unmutes. With
  // `isLocked` true and `isMuted` false it gets `toggleMute`, so one can fall silent without
  // unlocking.
  const unlockAndUnmute = usePreventDoubleTap(async () => {
    if (await unlock()) unmuteMyself();
  });
  usePermissionsChecker(values.micPermissionsGranted);
  useRecordingNotices();
  return (
    <>
      <CurrentCallBarView
        {...values}
        isLocked={isLocked}
        onLeave={leave}
        onOpen={open}
        onToggleMute={isLocked && isMuted ? unlockAndUnmute : toggleMute}
      />
      {!values.micPermissionsGranted && !isMicErrorDismissed && (
        <MicrophoneBar onDismiss={setMicPermissionsErrorDismissed} />
      )}
      {isQualityPoor && <MessageBar onDismiss={setCallQualityAlertDismissed} type={MessageBarType.CallQuality} />}
    </>
  );
}

/** The bar of the call that this device is in, whatever its server. Below it are bars for problems with the call. */
export const CurrentCallBar = withObservables([], () => ({
  serverUrl: observeFromCurrentCall((call) => call?.serverUrl ?? ''),
  serverName: observeFromCurrentCall((call) => call?.serverUrl ?? '').pipe(switchMap(observeServerNameAmongSeveral)),
  place: observePlace(),
  startTime: observeFromCurrentCall((call) => call?.startTime ?? 0),
  speaker: observeSpeaker(),
  teammateNameDisplay: observeCallDatabase().pipe(
    switchMap((database) => (database ? observeTeammateNameDisplay(database) : of(''))),
  ),
  isMuted: observeFromCurrentCall((call) => Boolean(call?.sessions[call.mySessionId]?.muted)),
  micPermissionsGranted: observeGlobalCallsState().pipe(
    map(({ micPermissionsGranted }) => micPermissionsGranted),
    distinctUntilChanged(),
  ),
  isMicErrorDismissed: observeFromCurrentCall((call) => Boolean(call?.micPermissionsErrorDismissed)),
  isQualityPoor: observeFromCurrentCall((call) => Boolean(call?.callQualityAlert)),
}))(CallBarWithMessages);

/**
 * Needs both the database and the channel's id, and emits undefined while either is missing.
 * `switchMap` drops the former channel when the call changes. A channel displayed as "Town Square"
 * becomes "~Town Square", while a direct or group message keeps its bare name. The last step holds
 * back changes to the channel that leave this text the same.
 */
const observePlace = () =>
  combineLatest([observeCallDatabase(), observeFromCurrentCall((call) => call?.channelId)]).pipe(
    switchMap(([database, channelId]) => (database && channelId ? observeChannel(database, channelId) : of(undefined))),
    map((channel) => channel && (isDMorGM(channel) ? channel.displayName : `~${channel.displayName}`)),
    distinctUntilChanged(),
  );

/** Emits the participant who speaks. If several do, it is the one who began first. */
const observeSpeaker = () =>
  combineLatest([
    observeFromCurrentCall((call) => Object.keys(call?.voiceOn ?? {})[0]),
    observeCurrentSessionsDict(),
  ]).pipe(map(([sessionId, sessions]) => (sessionId ? { userModel: sessions[sessionId]?.userModel } : undefined)));

/** The options of the call screen. It draws its own header, and may be turned to landscape on a phone too. */
function callScreenOptions(theme: Theme): ScreenOptions {
  // The screen and its status bar share this colour, so that no strip of another colour shows
  // above the call.
  const backgroundColor = makeCallsTheme(theme).callsBg;
  return {
    backgroundColor,
    modalPresentationStyle: 'none',
    orientation: allOrientations,
    statusBar: { backgroundColor },
    topBar: { visible: false },
  };
}
