/*
 * Draws the post of a call as a card and picks its form by the two times in the post's props. The
 * running card shows a relative time, refreshed every second, and the button to join or leave; the
 * ended card is plain text worked out from the start and the end. Post, user and settings come in
 * with `row`, and the live state of the call is left to `CallPostButton`.
 */
import { useIntl } from 'react-intl';
import { Text, View } from 'react-native';
import { getCallPropsFromPost } from '@/calls/utils/post';
import { FormattedRelativeTime } from '@/components/formatted/FormattedRelativeTime';
import { FormattedText } from '@/components/formatted/FormattedText';
import type { PostRow } from '@/components/post/post_row';
import { PostTypes } from '@/constants/post';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized, typography } from '@/theme/typography';
import { changeOpacity, quietText } from '@/utils/theme/color';
import { formatDuration, formatTimeOfDay } from '@/utils/time/time_text';
import { getUserTimezone } from '@/utils/user/user';
import { CallPostButton } from './CallPostButton';

/**
 * Goes by the post's type alone and doesn't look at the props, so a match doesn't promise that the
 * times are set.
 */
export const isCallsCustomMessage = ({ type }: { type: string }): boolean => type === PostTypes.CUSTOM_CALLS;

/** The post of a call. It has a button to join while the call runs, and afterwards says how long the call took. */
export function CallsCustomMessage({ row }: { row: PostRow }) {
  const styles = getStyleSheet(useTheme());
  // Both times must be above 0 for the ended card. An end of 0 gives the running one, and so does
  // a start of 0, for which the post's creation time steps in. That way a duration is never worked
  // out from a missing start.
  const { title, start_at: startAt, end_at: endAt } = getCallPropsFromPost(row.post);
  return (
    <View>
      {title !== '' && <Text style={styles.title}>{title}</Text>}
      {startAt > 0 && endAt > 0 ? (
        <EndedCall {...{ row, startAt, endAt }} />
      ) : (
        <RunningCall channelId={row.post.channelId} startAt={startAt || row.post.createAt} />
      )}
    </View>
  );
}

/**
 * Takes no `row`, because the channel's ID is enough for the button to look up the call's state
 * itself.
 */
function RunningCall({ channelId, startAt }: { channelId: string; startAt: number }) {
  const styles = getStyleSheet(useTheme());
  return (
    <View style={styles.card}>
      <View style={[styles.sign, styles.runningSign]}>
        <GlimmarkIcon name="phone-in-talk" size={22} style={styles.runningGlyph} />
      </View>
      <View style={styles.lines}>
        <FormattedText id={t('mobile.calls_started_call')} defaultMessage="Call started" style={styles.state} />
        <FormattedRelativeTime style={styles.time} updateIntervalInSeconds={1} value={startAt} />
      </View>
      <CallPostButton channelId={channelId} />
    </View>
  );
}

/**
 * Rendered only when both times are above 0, which the subtraction below relies on.
 */
function EndedCall({
  row: { currentUser, settings },
  startAt,
  endAt,
}: {
  row: PostRow;
  startAt: number;
  endAt: number;
}) {
  const intl = useIntl();
  const styles = getStyleSheet(useTheme());
  // Translated apart from the time and put in front of it below, whereas the duration is a
  // placeholder inside its own message.
  const endedAt = intl.formatMessage({ id: t('mobile.calls_ended_at'), defaultMessage: 'Ended at' });
  // Depends on the user's time zone and the clock setting as well as on the post, so the text can
  // change while the post stays the same.
  const time = formatTimeOfDay(intl, endAt, {
    timezone: getUserTimezone(currentUser),
    isMilitaryTime: settings.isMilitaryTime,
  });
  // Both times come from the post, so the device's clock plays no part: a start of 1,000,000 and
  // an end of 1,065,000 give 65,000 to format.
  const lasted = intl.formatMessage(
    { id: t('mobile.calls_lasted'), defaultMessage: 'Lasted {duration}' },
    { duration: formatDuration(intl, endAt - startAt) },
  );
  return (
    <View style={styles.card}>
      <View style={styles.sign}>
        <GlimmarkIcon name="phone-hangup" size={22} style={styles.endedGlyph} />
      </View>
      <View style={styles.lines}>
        <FormattedText id={t('mobile.calls_call_ended')} defaultMessage="Call ended" style={styles.state} />
        <Text style={styles.time}>{`${endedAt} ${time} • ${lasted}`}</Text>
      </View>
    </View>
  );
}

/**
 * `lines` takes the width left in the row but has a minimum. When sign, text and button don't fit
 * side by side, `flexWrap` moves the button to the next row instead of squeezing the text. The
 * sign's radius is half its size, which makes it a circle.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ buttonColor, centerChannelColor, onlineIndicator }) => ({
  title: { ...typography('Heading', 400), color: centerChannelColor, marginTop: 2 },
  card: {
    alignItems: 'center',
    borderColor: changeOpacity(centerChannelColor, 0.16),
    borderRadius: 4,
    borderWidth: 1,
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: 10,
    marginVertical: 4,
    maxWidth: 480,
    padding: 10,
  },
  sign: {
    alignItems: 'center',
    backgroundColor: changeOpacity(centerChannelColor, 0.08),
    borderRadius: 20,
    height: 40,
    justifyContent: 'center',
    width: 40,
  },
  runningSign: { backgroundColor: onlineIndicator },
  runningGlyph: { color: buttonColor },
  endedGlyph: { color: changeOpacity(centerChannelColor, 0.64) },
  lines: { flex: 1, minWidth: textSized(80) },
  state: { ...typography('Body', 200, 'SemiBold'), color: centerChannelColor },
  time: { ...typography('Body', 75), color: quietText(centerChannelColor) },
}));
