/*
 * Labels a separator in the post list with "Today", "Yesterday" or a date. The time zone only
 * decides which day counts as today; the line's own day is read in UTC throughout.
 */
import { memo } from 'react';
import { type IntlShape, useIntl } from 'react-intl';
import { toMilliseconds } from '@/constants/duration';
import { useToday } from '@/hooks/use_today';
import { t } from '@/i18n/messages';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';
import { formatDate } from '@/utils/time/time_text';
import { Separator } from './Separator';

interface Props {
  /** At this time it is the line's day in UTC, as `getDateForDateLine` gives it. */
  date: number;
  /** The user's time zone, which decides what "today" is. */
  timezone?: string;
}

export const DateSeparator = memo(function DateSeparator({ date, timezone }: Props) {
  const { centerChannelColor } = useTheme();
  const text = nameDay(useIntl(), date, useToday(timezone));
  return <Separator text={text} color={centerChannelColor} ruleColor={changeOpacity(centerChannelColor, 0.1)} />;
});

const DAY = toMilliseconds({ days: 1 });

function nameDay(intl: IntlShape, date: number, today: number) {
  // Only `date` is rounded down, so `today` must be a whole multiple of `DAY`, or neither
  // comparison below can match. With `date` at 3.5 days and `today` at 4, the result is 4 - 3 = 1,
  // "Yesterday". A later day gives a negative number and is written as a date.
  const daysAgo = today / DAY - Math.floor(date / DAY);
  if (daysAgo === 0) return intl.formatMessage({ id: t('date_separator.today'), defaultMessage: 'Today' });
  if (daysAgo === 1) return intl.formatMessage({ id: t('date_separator.yesterday'), defaultMessage: 'Yesterday' });
  const isThisYear = new Date(date).getUTCFullYear() === new Date(today).getUTCFullYear();
  return formatDate(intl, date, {
    timezone: 'UTC',
    format: isThisYear ? { month: 'short', day: 'numeric' } : { dateStyle: 'medium' },
  });
}
