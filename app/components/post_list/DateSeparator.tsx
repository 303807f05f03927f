import { memo } from 'react';
import { type IntlShape, useIntl } from 'react-intl';
import { isSameYear, isToday, isYesterday } from '@/constants/duration';
import { useTurnOfDay } from '@/hooks/use_turn_of_day';
import { t } from '@/i18n/messages';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';
import { formatDate } from '@/utils/time/time_text';
import { Separator } from './Separator';

/** `date` must be in the device's time zone: `getDateForDateLine` converts it from the user's. */
export const DateSeparator = memo(function DateSeparator({ date }: { date: number }) {
  const { centerChannelColor } = useTheme();
  useTurnOfDay();
  const text = nameDay(useIntl(), new Date(date));
  return <Separator text={text} color={centerChannelColor} ruleColor={changeOpacity(centerChannelColor, 0.1)} />;
});

function nameDay(intl: IntlShape, date: Date) {
  if (isToday(date)) return intl.formatMessage({ id: t('date_separator.today'), defaultMessage: 'Today' });
  if (isYesterday(date)) return intl.formatMessage({ id: t('date_separator.yesterday'), defaultMessage: 'Yesterday' });
  return formatDate(intl, date, {
    format: isSameYear(date) ? { month: 'short', day: 'numeric' } : { dateStyle: 'medium' },
  });
}
