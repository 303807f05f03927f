/*
 * Arranges the buttons of a call and connects them to their actions. A fixed set is drawn in both
 * orientations, and the rest becomes either further buttons or a menu, built from the same
 * constants and commands. `useCommands` supplies the actions, and a recording command that is
 * undefined gets neither button nor row. The switches for reactions and captions belong to the
 * parent, so pressing those buttons just calls the toggles passed in.
 */
import { useIntl } from 'react-intl';
import { StyleSheet, View } from 'react-native';
import { useLeaveCall } from '@/calls/components/use_leave_call';
import { isCaptioning, type ShownCall } from '@/calls/screens/call_screen/shown_call';
import { RECORD, STOP_RECORDING } from '@/calls/utils/texts';
import { t } from '@/i18n/messages';
import { dismissBottomSheet } from '@/navigation/navigation';
import { useTheme } from '@/theme/theme_context';
import { AudioDeviceButton } from './AudioDeviceButton';
import { MuteButton } from './MuteButton';
import { type MenuRow, openMenu } from './open_menu';
import { ReactionBar } from './ReactionBar';
import { RoundButton } from './RoundButton';
import { CALL_THREAD, useCommands } from './use_commands';

interface Props {
  call: ShownCall;
  isHost: boolean;
  isLandscape: boolean;
  hasMicrophone: boolean;
  showReactions: boolean;
  toggleReactions: () => void;
  /**
   * True while captions are both wanted and available; `toggleCaptions` changes the wish alone.
   */
  showCC: boolean;
  toggleCaptions: () => void;
}

/**
 * `as const` keeps the glyph a literal type. Otherwise it would widen to `string`, which a prop
 * that takes just known glyph names would refuse.
 */
const LEAVE = { glyph: 'phone-hangup', label: { id: t('mobile.calls_leave'), defaultMessage: 'Leave' } } as const;
const REACT = {
  glyph: 'emoticon-happy-outline',
  label: { id: t('mobile.calls_react'), defaultMessage: 'React' },
} as const;
const PEOPLE = {
  glyph: 'account-multiple-outline',
  label: { id: t('mobile.calls_people'), defaultMessage: 'People' },
} as const;
const MORE = { glyph: 'dots-horizontal', label: { id: t('mobile.calls_more'), defaultMessage: 'More' } } as const;
const THREAD = {
  glyph: 'message-text-outline',
  label: { id: t('mobile.calls_thread'), defaultMessage: 'Thread' },
} as const;
const START = { glyph: 'record-circle-outline', label: RECORD } as const;
const STOP = { glyph: 'record-square-outline', label: STOP_RECORDING } as const;
const CAPTIONS = {
  glyph: 'closed-caption-outline',
  label: { id: t('mobile.calls_captions'), defaultMessage: 'Captions' },
} as const;

const OPTIONS = { id: t('post.options.title'), defaultMessage: 'Options' };
const SHOW_CAPTIONS = { id: t('mobile.calls_show_cc'), defaultMessage: 'Show live captions' };
const HIDE_CAPTIONS = { id: t('mobile.calls_hide_cc'), defaultMessage: 'Hide live captions' };

/** The buttons of a call. In landscape there is room for all of them; in portrait the last ones are in a menu. */
export function CallControls(props: Props) {
  const { call, isLandscape, hasMicrophone, showReactions } = props;
  const commands = useCommands(call, { isHost: props.isHost });
  const leave = useLeaveCall(); // without `onLeft`: the screen closes with the call, and stays if ending the call fails
  // If the own session is missing, the defaults stand for a muted microphone and a lowered hand,
  // so the controls don't claim that the microphone is open.
  const { muted = true, raisedHand = 0 } = call.sessions[call.mySessionId] ?? {};
  // Made once and placed in one of two spots: above the row in portrait, inside it in landscape.
  // Turning the device therefore mounts the button again, and state inside it is lost.
  const mute = <MuteButton isMuted={muted} hasMicrophone={hasMicrophone} isLandscape={isLandscape} />;
  // Both are defined at the top level of the module, so `Rest` stays the same component between
  // renders and is mounted again just when the orientation changes.
  const Rest = isLandscape ? RestInRow : RestInMenu;
  // `commands` is spread after `props` in `Rest`, so a command would win over a prop of the same
  // name.
  return (
    <View style={!isLandscape && styles.panel}>
      {showReactions && <ReactionBar isHandRaised={raisedHand > 0} isLandscape={isLandscape} />}
      {!isLandscape && mute}
      <View style={styles.buttons}>
        <RoundButton {...LEAVE} isLandscape={isLandscape} fill="red" onPress={leave} />
        <AudioDeviceButton
          audioDeviceInfo={call.audioDeviceInfo}
          speakerphoneOn={call.speakerphoneOn}
          isLandscape={isLandscape}
        />
        <RoundButton {...REACT} isLandscape={isLandscape} isOn={showReactions} onPress={props.toggleReactions} />
        <RoundButton {...PEOPLE} isLandscape={isLandscape} onPress={commands.openParticipants} />
        {isLandscape && mute}
        <Rest {...props} {...commands} />
      </View>
    </View>
  );
}

/**
 * Derived from the hook's return type, so a command added there is available to both forms of the
 * rest.
 */
type RestProps = Props & ReturnType<typeof useCommands>;

/**
 * The landscape form. Each recording button depends on its own command, and the captions button on
 * whether the call is captioning.
 */
function RestInRow({ call, showCC, toggleCaptions, openCallThread, startRecording, stopRecording }: RestProps) {
  return (
    <>
      <RoundButton {...THREAD} isLandscape onPress={openCallThread} />
      {startRecording && <RoundButton {...START} isLandscape onPress={startRecording} />}
      {stopRecording && <RoundButton {...STOP} isLandscape fill="red" onPress={stopRecording} />}
      {isCaptioning(call) && <RoundButton {...CAPTIONS} isLandscape isOn={showCC} onPress={toggleCaptions} />}
    </>
  );
}

/**
 * The portrait form. A participant who isn't the host, in a call without captioning, gets the
 * thread button directly, which saves a press. For others the thread is a row in the menu.
 */
function RestInMenu(props: RestProps) {
  const intl = useIntl();
  const theme = useTheme();
  return props.isHost || isCaptioning(props.call) ? (
    <RoundButton
      {...MORE}
      isLandscape={false}
      onPress={() => openMenu(intl, theme, { title: OPTIONS, rows: menuRows(props) })}
    />
  ) : (
    <RoundButton {...THREAD} isLandscape={false} onPress={props.openCallThread} />
  );
}

/**
 * Called at the press, so rows and labels match the latest render. The order of the pushes is the
 * order of the rows: recording, thread, captions.
 */
function menuRows({ call, showCC, toggleCaptions, openCallThread, startRecording, stopRecording }: RestProps) {
  const rows: MenuRow[] = [];
  if (startRecording) rows.push({ ...START, onPress: startRecording });
  if (stopRecording) rows.push({ ...STOP, destructive: true, onPress: stopRecording });
  // `label` has to follow the spread in order to replace the button's label with the one for the
  // menu.
  rows.push({ ...THREAD, label: CALL_THREAD, onPress: openCallThread });
  if (isCaptioning(call)) {
    // The toggle waits until the sheet has been dismissed. If dismissing is rejected, `then` skips
    // it and the captions stay as they were.
    const onPress = () => dismissBottomSheet().then(toggleCaptions);
    rows.push({ ...CAPTIONS, label: showCC ? HIDE_CAPTIONS : SHOW_CAPTIONS, onPress });
  }
  return rows;
}

/**
 * In portrait the panel stops growing at 560 and is centred: on a screen 800 wide, 120 stay free
 * on each side.
 */
const styles = StyleSheet.create({
  panel: { alignSelf: 'center', maxWidth: 560, width: '100%' },
  buttons: {
    flexDirection: 'row',
    flexWrap: 'wrap', // large labels need a second row
    justifyContent: 'center',
    paddingHorizontal: 8,
    paddingVertical: 18,
    rowGap: 12,
  },
});
