/*
 * Draws the top line of a draft's row: a label, a picture, a name and a time, in that order or
 * mirrored for languages written from right to left. What the draft is for decides the label, and
 * whether there is a receiver decides between a profile picture and a globe. All data comes from
 * the row, and nothing here can be pressed.
 */
import { useIntl } from 'react-intl';
import { Text, View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { FormattedTime } from '@/components/formatted/FormattedTime';
import { ProfileImage } from '@/components/user/ProfileImage';
import { General } from '@/constants';
import { useLabelSide } from '@/hooks/label_side';
import { isRightToLeft } from '@/i18n/locale';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { setApart } from '@/utils/text/direction';
import { changeOpacity } from '@/utils/theme/color';
import type { DraftRow } from './draft_row';

const IN_THREAD = { id: t('channel_info.thread_in'), defaultMessage: 'Thread in:' };
const TO_USER = { id: t('channel_info.draft_to_user'), defaultMessage: 'To:' };
const IN_CHANNEL = { id: t('channel_info.draft_in_channel'), defaultMessage: 'In:' };
const UNKNOWN_CHANNEL = { id: t('autocomplete_selector.unknown_channel'), defaultMessage: 'Unknown channel' };
/**
 * Shared by the picture and the badge, so the name starts at the same place beside either. Half of
 * it, 12, as the radius makes the badge a circle.
 */
const PICTURE_SIZE = 24;

/** The channel or user that the draft is for, and when it was last changed. */
export function DraftPostHeader({
  row: { draft, channel, channelName, receiver, timezone, settings },
}: {
  row: DraftRow;
}) {
  const { formatMessage, locale } = useIntl();
  const styles = getStyleSheet(useTheme());
  // An undefined channel counts as “In:” too. A draft in a thread shows neither of the two, as
  // `rootId` is tested first below.
  const place = channel?.type === General.DM_CHANNEL ? TO_USER : IN_CHANNEL;
  // `useLabelSide` is a hook, so the name's `Text` must not be moved into a condition. The name
  // falls back to “Unknown channel” just for null or undefined.
  return (
    <View style={[styles.header, isRightToLeft(locale) && styles.reversed]}>
      <FormattedText {...(draft.rootId ? IN_THREAD : place)} style={styles.label} />
      {receiver ? (
        <ProfileImage author={receiver} size={PICTURE_SIZE} />
      ) : (
        <View style={styles.badge}>
          <GlimmarkIcon name="globe" size={16} style={styles.glyph} />
        </View>
      )}
      <Text numberOfLines={1} style={[styles.name, useLabelSide()]}>
        {setApart(channelName ?? formatMessage(UNKNOWN_CHANNEL))}
      </Text>
      <FormattedTime
        isMilitaryTime={settings.isMilitaryTime}
        style={styles.time}
        timezone={timezone}
        value={draft.updateAt}
      />
    </View>
  );
}

/**
 * The name alone has `flex: 1`. It takes the space that is left and is cut to one line, while the
 * label and the time keep their full width because they don't shrink.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => {
  const color = changeOpacity(centerChannelColor, 0.64);
  return {
    header: { alignItems: 'center', flexDirection: 'row', gap: 8 },
    reversed: { flexDirection: 'row-reverse' },
    label: { ...typography('Body', 75, 'SemiBold'), color, flexShrink: 0 },
    badge: {
      alignItems: 'center',
      backgroundColor: changeOpacity(centerChannelColor, 0.08),
      borderRadius: PICTURE_SIZE / 2,
      height: PICTURE_SIZE,
      justifyContent: 'center',
      width: PICTURE_SIZE,
    },
    glyph: { color },
    name: { ...typography('Body', 75, 'SemiBold'), color: centerChannelColor, flex: 1 },
    time: { ...typography('Body', 75), color, flexShrink: 0 },
  };
});
