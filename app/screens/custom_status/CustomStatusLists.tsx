/*
 * Shows two titled lists of statuses that can be taken over with a tap: the recent ones and a
 * fixed set of suggestions. Both are drawn by `StatusList`, which hands the remaining props on to
 * its rows. The suggestions are translated first, which gives them the shape of a user's status
 * and makes them comparable with the recent ones.
 */
import { Fragment } from 'react';
import { useIntl } from 'react-intl';
import { Text, View } from 'react-native';
import { CustomStatusDurationEnum as Duration } from '@/constants/custom_status';
import { t } from '@/i18n/messages';
import { useTheme } from '@/theme/theme_context';
import type { UserCustomStatus } from '@/types/user';
import { getBlockStyles } from './block_styles';
import { CustomStatusSuggestion, type SuggestionProps } from './CustomStatusSuggestion';

interface Props extends SuggestionProps {
  recentCustomStatuses: readonly UserCustomStatus[];
}

export function RecentCustomStatuses({ recentCustomStatuses, ...props }: Props) {
  const title = useIntl().formatMessage({ id: t('custom_status.suggestions.recent_title'), defaultMessage: 'Recent' });
  return <StatusList {...props} title={title} statuses={recentCustomStatuses} />;
}

/** The suggestions that aren't among the recent statuses. */
export function CustomStatusSuggestions({ recentCustomStatuses, ...props }: Props) {
  const { formatMessage } = useIntl();
  const title = formatMessage({ id: t('custom_status.suggestions.title'), defaultMessage: 'Suggestions' });
  // Only the text counts. A recent `In a meeting` hides that suggestion even with another emoji or
  // duration, but one that was set in another language doesn't.
  const statuses = SUGGESTIONS.map((status) => ({ ...status, text: formatMessage(status.text) })).filter(
    ({ text }) => !recentCustomStatuses.some((recent) => recent.text === text),
  );
  return <StatusList {...props} title={title} statuses={statuses} />;
}

function StatusList({
  title,
  statuses,
  ...props
}: SuggestionProps & { title: string; statuses: readonly UserCustomStatus[] }) {
  const styles = getBlockStyles(useTheme());
  // Leaves out the title as well, for instance when all the suggestions are among the recent
  // statuses.
  if (!statuses.length) return null;
  // The key joins emoji, text and duration, so statuses that differ in just one of them are
  // separate rows. Two that agree in all three would clash.
  return (
    <View>
      <Text role="heading" aria-level={2} style={styles.title}>
        {title}
      </Text>
      <View style={styles.block}>
        {statuses.map((status, index) => (
          <Fragment key={[status.emoji, status.text, status.duration].join()}>
            {index > 0 && <View style={styles.divider} />}
            <CustomStatusSuggestion {...props} status={status} />
          </Fragment>
        ))}
      </View>
    </View>
  );
}

/**
 * Each text is a message and not yet a string, because translating it needs the `intl` of a
 * component. The rows appear in this order.
 */
const SUGGESTIONS = [
  {
    emoji: 'calendar',
    text: { id: t('custom_status.suggestions.in_a_meeting'), defaultMessage: 'In a meeting' },
    duration: Duration.ONE_HOUR,
  },
  {
    emoji: 'hamburger',
    text: { id: t('custom_status.suggestions.out_for_lunch'), defaultMessage: 'Out for lunch' },
    duration: Duration.THIRTY_MINUTES,
  },
  {
    emoji: 'sneezing_face',
    text: { id: t('custom_status.suggestions.out_sick'), defaultMessage: 'Out sick' },
    duration: Duration.TODAY,
  },
  {
    emoji: 'house',
    text: { id: t('custom_status.suggestions.working_from_home'), defaultMessage: 'Working from home' },
    duration: Duration.TODAY,
  },
  {
    emoji: 'palm_tree',
    text: { id: t('custom_status.suggestions.on_a_vacation'), defaultMessage: 'On a vacation' },
    duration: Duration.THIS_WEEK,
  },
];
