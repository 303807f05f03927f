import { memo } from 'react';
import { type IntlShape, useIntl } from 'react-intl';
import { isSameDate, isSameYear, isYesterday } from '@/constants/duration';
import { useToday } from '@/hooks/use_today';
import { t } from '@/i18n/messages';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';
import { formatDate } from '@/utils/time/time_text';
import { Separator } from './Separator';

interface Props {
  /** In the device's time zone: `getDateForDateLine` converts it from the user's. */
  date: number;
  /** The user's time zone, which decides what "today" is. */
  timezone?: string;
}

export const DateSeparator = memo(function DateSeparator({ date, timezone }: Props) {
  const { centerChannelColor } = useTheme();
  const text = nameDay(useIntl(), new Date(date), useToday(timezone));
  return <Separator text={text} color={centerChannelColor} ruleColor={changeOpacity(centerChannelColor, 0.1)} />;
});

function nameDay(intl: IntlShape, date: Date, today: Date) {
  if (isSameDate(date, today)) return intl.formatMessage({ id: t('date_separator.today'), defaultMessage: 'Today' });
  if (isYesterday(date, today))
    return intl.formatMessage({ id: t('date_separator.yesterday'), defaultMessage: 'Yesterday' });
  return formatDate(intl, date, {
    format: isSameYear(date, today) ? { month: 'short', day: 'numeric' } : { dateStyle: 'medium' },
  });
}
