/*
 * Turns a draft's priority into a row of labels and icons above the text field. It only displays:
 * the caller has already reduced the priority to what the server offers and worked out whether a
 * mention is lacking.
 */
import { View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { PostPriorityLabel } from '@/components/post/PostPriorityLabel';
import { PostPriorityColors } from '@/constants/post';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { ApiPostPriority } from '@/types/post';
import { hasPriority } from '@/utils/post/post';
import { colouredText } from '@/utils/theme/color';

/**
 * `noMentionsError` matters only together with persistent notifications, and is ignored without
 * them.
 */
interface Props {
  postPriority: ApiPostPriority;
  noMentionsError: boolean;
}

/** Shows a draft's priority and its options. Draws nothing if it has neither. */
export function DraftInputHeader({ postPriority, noMentionsError }: Props) {
  const styles = getStyleSheet(useTheme());
  const { priority, requested_ack: wantsAck, persistent_notifications: persists } = postPriority;
  // Stands after the hook, which has to run in each render. Returning null also avoids the row's
  // margin above an ordinary draft.
  if (!hasPriority(postPriority)) return null;
  // The request for acknowledgement is spelled out only if no priority label takes the room;
  // otherwise its icon stands alone. An urgent draft with persistent notifications and no mention
  // shows its label, the bell and the demand for a mention.
  return (
    <View style={styles.row}>
      {priority ? <PostPriorityLabel label={priority} /> : null}
      {wantsAck && (
        <GlimmarkIcon name="check-circle-outline" size={14} style={styles.ack} testID="drafts.requested_ack.icon" />
      )}
      {wantsAck && !priority && (
        <FormattedText
          id={t('requested_ack.title')}
          defaultMessage="Request Acknowledgements"
          style={[styles.text, styles.ack]}
          testID="requested_ack.title"
        />
      )}
      {persists && (
        <GlimmarkIcon
          name="bell-ring-outline"
          size={14}
          style={styles.urgent}
          testID="drafts.persistent_notifications.icon"
        />
      )}
      {persists && noMentionsError && (
        <FormattedText
          id={t('persistent_notifications.error.no_mentions.title')}
          defaultMessage="Recipients must be @mentioned"
          style={[styles.text, styles.urgent]}
          testID="drafts.persistent_notifications.error.no_mentions.title"
        />
      )}
    </View>
  );
}

/**
 * The texts may shrink, so that a long translation wraps beside the icons. The urgent colour is a
 * constant, while the other is adapted to the theme's text colour.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, onlineIndicator }) => ({
  row: { alignItems: 'center', flexDirection: 'row', gap: 7, marginHorizontal: 12, marginTop: 10 },
  text: { ...typography('Body', 75), flexShrink: 1 },
  ack: { color: colouredText(onlineIndicator, centerChannelColor) },
  urgent: { color: PostPriorityColors.URGENT },
}));
