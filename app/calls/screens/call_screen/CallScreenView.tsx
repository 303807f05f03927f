/*
 * Draws the call that this device takes part in and pops the screen once there is no call. The
 * outer component deals with the missing call, while the inner one holds the switches for
 * controls, reactions and captions, which start afresh when it is mounted again. Window size,
 * insets and call decide the layout: portrait stacks header, stage and controls, and landscape
 * lays header and controls over the stage. Children get each switch as a value with its toggle and
 * keep no copy here.
 */
import { useEffect, useReducer } from 'react';
import { View } from 'react-native';
import { useGlobalCallsState } from '@/calls/components/use_call_stores';
import { usePermissionsChecker } from '@/calls/components/use_permissions_checker';
import { useRecordingNotices } from '@/calls/components/use_recording_notices';
import type { CallSessions } from '@/calls/utils/records';
import { getHandsRaised } from '@/calls/utils/sessions';
import { makeCallsTheme } from '@/calls/utils/theme';
import { useSafeAreaInsets, useWindowDimensions } from '@/hooks/device';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { popTopScreen } from '@/navigation/navigation';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';
import { CallHeader } from './CallHeader';
import { Captions } from './Captions';
import { CallControls } from './controls/CallControls';
import { EmojiList } from './EmojiList';
import { FloatingBars } from './FloatingBars';
import { type CallTitle, HeaderCenter } from './HeaderCenter';
import { ParticipantCards } from './ParticipantCards';
import { SharedScreen } from './SharedScreen';
import { isCaptioning, type ShownCall } from './shown_call';

interface Props {
  componentId: string;
  call: ShownCall | null;
  sessionsDict: CallSessions;
  teammateNameDisplay: string;
  title: CallTitle;
  isHost: boolean;
}

/** Shows the call that this device is in. Closing the screen doesn't leave the call. */
export function CallScreenView({ call, ...props }: Props) {
  const theme = useTheme();
  const { componentId } = props;

  // The call may have ended while the screen's code was loaded.
  const hasCall = call !== null;
  // Popping is a side effect, so it waits for the commit instead of running during render. The
  // dependency is the boolean and not `call`, so a new object for a running call doesn't start the
  // effect again.
  useEffect(() => {
    if (!hasCall) void popTopScreen(componentId);
  }, [hasCall, componentId]);

  // The content needs this device's own session in `sessions`. While that is missing but `call`
  // isn't null, the screen stays open and shows just its background.
  return (
    <View nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)} style={getStyleSheet(theme).screen}>
      {call?.sessions[call.mySessionId] && <Content {...props} call={call} />}
    </View>
  );
}

/**
 * The reducer ignores whatever is dispatched, so the toggle can be handed to `onPress` or `then`
 * as it is. React keeps the function the same between renders.
 */
const useToggle = (isOnAtFirst = false) => useReducer((isOn: boolean) => !isOn, isOnAtFirst);

/**
 * In landscape a tap shows header and controls over the participants, or hides them. Whoever opens the screen that way,
 * as on a tablet, finds them shown.
 */
function Content(props: Props & { call: ShownCall }) {
  const { componentId, call, sessionsDict, teammateNameDisplay, title, isHost } = props;
  const styles = getStyleSheet(useTheme());
  const { width, height } = useWindowDimensions();
  const { top, left, right, bottom } = useSafeAreaInsets();
  const hasMicrophone = usePermissionsChecker(useGlobalCallsState().micPermissionsGranted);
  const isLandscape = width > height;
  // The first value is fixed at mount. Opened at 400 by 800 it is false, so after a turn to 800 by
  // 400 the controls are hidden, unless the switch was flipped in between.
  const [showControls, toggleControls] = useToggle(isLandscape);
  const [showReactions, toggleReactions] = useToggle();
  const [wantsCaptions, toggleCaptions] = useToggle();
  useRecordingNotices();

  const hasControls = !isLandscape || showControls;
  // The wish outlives the captioning: when `isCaptioning` turns false the captions vanish, and
  // they return without a press when it is true again.
  const showCC = wantsCaptions && isCaptioning(call);
  const names = { sessionsDict, teammateNameDisplay };
  const stage = { ...names, isLandscape, hasControls, onPressBeside: toggleControls };
  // The side insets are padding on each block, not on the whole screen, so shade and panel still
  // reach the edges.
  const sides = { paddingLeft: left, paddingRight: right };
  // In landscape a shared screen replaces the participants, while portrait shows both. With the
  // controls hidden, the block at the bottom is raised by the inset, which the controls otherwise
  // hold as padding.
  return (
    <>
      {hasControls && (
        <View
          style={[
            sides,
            { paddingTop: top },
            isLandscape ? [styles.overStage, styles.atTop, styles.shade] : styles.header,
          ]}
        >
          <CallHeader call={call} isHost={isHost} onCollapse={() => void popTopScreen(componentId)}>
            <HeaderCenter
              {...title}
              raisedHands={getHandsRaised(sessionsDict)}
              sessionId={call.mySessionId}
              teammateNameDisplay={teammateNameDisplay}
            />
          </CallHeader>
        </View>
      )}
      <View style={[styles.stage, sides, isLandscape && { paddingBottom: bottom, paddingTop: top }]}>
        {!(isLandscape && call.screenOn) && <ParticipantCards {...stage} call={call} showCC={showCC} />}
        {Boolean(call.screenOn) && <SharedScreen {...stage} presenterId={call.screenOn} url={call.screenShareURL} />}
      </View>
      <View style={isLandscape && [styles.overStage, { bottom: hasControls ? 0 : bottom }]}>
        <View style={[styles.notices, sides]}>
          {showCC && <Captions {...names} captionsDict={call.captions} />}
          {!isLandscape && call.reactionStream.length > 0 && <EmojiList reactionStream={call.reactionStream} />}
          <FloatingBars
            showMicError={!hasMicrophone && !call.micPermissionsErrorDismissed}
            showQualityAlert={call.callQualityAlert}
          />
        </View>
        {hasControls && (
          <View style={[sides, { paddingBottom: bottom }, isLandscape ? styles.shade : styles.panel]}>
            <CallControls
              {...{ call, isHost, isLandscape, hasMicrophone }}
              {...{ showReactions, toggleReactions, showCC, toggleCaptions }}
            />
          </View>
        )}
      </View>
    </>
  );
}

/**
 * `box-none` lets touches between the children of an overlay through to the stage. `zIndex` is
 * needed because the header comes before the stage in the tree and would otherwise be painted
 * below it.
 */
const getStyleSheet = makeStyleSheetFromTheme((theme) => ({
  screen: { backgroundColor: makeCallsTheme(theme).callsBg, flex: 1, overflow: 'hidden' },
  header: { marginBottom: 12 },
  stage: { flex: 1 },
  panel: {
    backgroundColor: changeOpacity(theme.buttonColor, 0.08),
    borderTopLeftRadius: 24,
    borderTopRightRadius: 24,
  },
  notices: { pointerEvents: 'box-none' },
  overStage: { left: 0, pointerEvents: 'box-none', position: 'absolute', right: 0, zIndex: 1 },
  atTop: { top: 0 },
  shade: { backdropFilter: 'blur(12px)', backgroundColor: 'rgba(0, 0, 0, 0.64)' },
}));
