/*
 * Draws the bar of the current call and keeps no state: what it shows comes in as `CallBarValues`,
 * and presses go out through `onOpen`, `onToggleMute` and `onLeave`. The left part is one wide
 * button with an avatar and up to three lines of text; the buttons for muting and hanging up lie
 * beside it. While `isLocked` is set, the speaker and the channel are withheld, but the duration
 * and the server's name stay. Without the microphone permission the mute button is disabled and
 * the other two still work.
 */
import { useIntl } from 'react-intl';
import { Pressable, Text, View } from 'react-native';
import type { CallSession } from '@/calls/utils/records';
import { CALL } from '@/calls/utils/texts';
import { makeCallsTheme } from '@/calls/utils/theme';
import { FormattedText } from '@/components/formatted/FormattedText';
import { dimsOnPress } from '@/components/press_feedback';
import { CURRENT_CALL_BAR_HEIGHT } from '@/constants/view';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import { displayUsername } from '@/utils/user/user';
import { barStyles, ON_BAR } from './bar_styles';
import { CallAvatar } from './CallAvatar';
import { CallDuration } from './CallDuration';
import { UnavailableIconWrapper } from './UnavailableIconWrapper';

/**
 * The container observes these values and the view gets them unchanged, so a new one must be added
 * to the observables of `CurrentCallBar` as well.
 */
export interface CallBarValues {
  serverUrl: string;
  /** Empty if the app has only one server. */
  serverName: string;
  /** The call's channel, as in a mention, or the people of a direct or group message. */
  place: string | undefined;
  /**
   * Goes to `CallDuration`, which is told to update every second; nothing is counted here.
   */
  startTime: number;
  /** Undefined while nobody speaks. */
  speaker?: Pick<CallSession, 'userModel'>;
  /**
   * The setting by which `displayUsername` chooses how to write the speaker's name. It belongs to
   * the call's server, as the speaker does.
   */
  teammateNameDisplay: string;
  isMuted: boolean;
  /**
   * If false, the mute button can't be pressed and its icon is crossed out, whatever `isMuted`
   * says.
   */
  micPermissionsGranted: boolean;
}

/**
 * The `Record` makes three required callbacks without arguments. The view doesn't check the lock
 * before calling them, so whoever passes them must have dealt with it.
 */
interface Props extends CallBarValues, Record<'onOpen' | 'onToggleMute' | 'onLeave', () => void> {
  /** Whether only the name of the call's server may show. */
  isLocked: boolean;
}

export function CurrentCallBarView({ serverUrl, isLocked, isMuted, micPermissionsGranted, ...props }: Props) {
  const { formatMessage, locale } = useIntl();
  const styles = getStyleSheet(useTheme());
  // Dropping the speaker here, once, covers both places below that depend on it, the avatar and
  // the line of text. That line then reads as the plain title of a call, not as "No one is
  // talking", which could be untrue. Code added below must use this constant and not
  // `props.speaker`.
  const speaker = isLocked ? undefined : props.speaker;
  return (
    <View role="region" aria-label={formatMessage(CALL)} style={[barStyles.bar, styles.bar]} testID="current_call_bar">
      <Pressable onPress={props.onOpen} role="button" style={dimsOnPress([barStyles.main, styles.main])}>
        {speaker ? (
          <CallAvatar serverUrl={serverUrl} size={40} speaking userModel={speaker.userModel} />
        ) : (
          <View style={[styles.round, styles.outline]}>
            <CallAvatar serverUrl={serverUrl} size={24} />
          </View>
        )}
        <View style={styles.lines}>
          {speaker ? (
            <Text numberOfLines={1} style={styles.talking}>
              <Text style={styles.name}>
                {displayUsername(speaker.userModel, { locale, teammateNameDisplay: props.teammateNameDisplay })}
              </Text>
              {` ${formatMessage(IS_TALKING)}`}
            </Text>
          ) : (
            <FormattedText {...(isLocked ? CALL : NO_ONE_TALKS)} numberOfLines={1} style={styles.talking} />
          )}
          <View style={styles.place}>
            {!isLocked && (
              <>
                <Text numberOfLines={1} style={[styles.small, styles.channel]}>
                  {props.place}
                </Text>
                <Text style={styles.small}>{'  •  '}</Text>
              </>
            )}
            <CallDuration
              serverUrl={serverUrl}
              style={styles.small}
              updateIntervalInSeconds={1}
              value={props.startTime}
            />
          </View>
          {props.serverName !== '' && (
            <Text numberOfLines={1} style={barStyles.server}>
              {props.serverName}
            </Text>
          )}
        </View>
      </Pressable>
      <View style={styles.buttons}>
        <Pressable
          aria-label={formatMessage(isMuted ? UNMUTE : MUTE)}
          disabled={!micPermissionsGranted}
          onPress={props.onToggleMute}
          role="button"
          style={dimsOnPress([styles.round, isMuted ? styles.muted : styles.unmuted])}
        >
          <UnavailableIconWrapper
            name={isMuted ? 'microphone-off' : 'microphone'}
            size={24}
            style={styles.glyph}
            unavailable={!micPermissionsGranted}
          />
        </Pressable>
        <View style={styles.divider} />
        <Pressable
          aria-label={formatMessage(LEAVE_CALL)}
          onPress={props.onLeave}
          role="button"
          style={dimsOnPress([styles.round, styles.hangUp])}
        >
          <GlimmarkIcon name="phone-hangup" size={24} style={styles.glyph} />
        </Pressable>
      </View>
    </View>
  );
}

/**
 * Follows the speaker's name in the same line. The space between them is added where the text is
 * drawn, so translations must not begin with one.
 */
const IS_TALKING = { id: t('mobile.calls_name_is_talking_postfix'), defaultMessage: 'is talking...' };
const NO_ONE_TALKS = { id: t('mobile.calls_noone_talking'), defaultMessage: 'No one is talking' };
/**
 * The label names what a press will do, while the icon shows the present state: a muted user has
 * the icon "microphone-off" and the label "Unmute".
 */
const MUTE = { id: t('mobile.calls_mute'), defaultMessage: 'Mute' };
const UNMUTE = { id: t('mobile.calls_unmute'), defaultMessage: 'Unmute' };
const LEAVE_CALL = { id: t('mobile.calls_leave_call'), defaultMessage: 'Leave call' };

/**
 * The radius of `round` is half its side, 20 of 40, which makes a circle. With the margin of 6 on
 * both sides, the outlined avatar takes 40 + 12 = 52 in width. Whoever changes the size of the
 * speaker's avatar must adjust these numbers too, or the texts will shift when somebody starts to
 * speak.
 */
const getStyleSheet = makeStyleSheetFromTheme((theme) => ({
  bar: {
    backgroundColor: makeCallsTheme(theme).callsBg,
    borderColor: changeOpacity(ON_BAR, 0.16),
    borderWidth: 1,
    minHeight: CURRENT_CALL_BAR_HEIGHT,
  },
  main: { gap: 4, paddingLeft: 4 },
  round: { alignItems: 'center', borderRadius: 20, height: 40, justifyContent: 'center', width: 40 },
  // As wide as a speaker's halo, so that the texts don't move when it appears.
  outline: { borderColor: changeOpacity(ON_BAR, 0.16), borderWidth: 1, margin: 6 },
  lines: { flex: 1 },
  talking: { ...typography('Body', 200), color: ON_BAR },
  name: typography('Body', 200, 'SemiBold'),
  place: { flexDirection: 'row' },
  small: { ...typography('Body', 75), color: changeOpacity(ON_BAR, 0.64) },
  channel: { flexShrink: 1 },
  buttons: { alignItems: 'center', flexDirection: 'row', gap: 10, paddingHorizontal: 10 },
  glyph: { color: ON_BAR },
  muted: { backgroundColor: changeOpacity(ON_BAR, 0.12) },
  unmuted: { backgroundColor: theme.onlineIndicator },
  divider: { backgroundColor: changeOpacity(ON_BAR, 0.16), height: 32, width: 1 },
  hangUp: { backgroundColor: theme.dndIndicator },
}));
