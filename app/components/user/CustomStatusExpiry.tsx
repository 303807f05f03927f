import { useIntl } from 'react-intl';
import { type StyleProp, Text, type TextStyle } from 'react-native';
import { Preferences } from '@/constants';
import type { Theme } from '@/constants/preferences';
import { observeDisplayPreference } from '@/database/queries/preference';
import { observeTimezone } from '@/database/queries/user';
import { useAsOfNow } from '@/hooks/use_as_of_now';
import { withObservables } from '@/hooks/with_observables';
import { typography } from '@/theme/typography';
import { type ExpiryWording, expiryText } from './expiry_text';

interface Props extends ExpiryWording {
  /** A `Date`, or a text in ISO 8601 format. */
  time: Date | string;
  theme: Theme;
  textStyles?: StyleProp<TextStyle>;
  testID?: string;
  timezone: string;
  isMilitaryTime: boolean;
}

function CustomStatusExpiryView({ time, theme, textStyles, testID, ...options }: Props) {
  const intl = useIntl();
  return (
    <Text
      style={[{ ...typography('Body', 100), color: theme.centerChannelColor, fontSize: 15 }, textStyles]}
      testID={testID}
    >
      {useAsOfNow(() => expiryText(intl, new Date(time), { ...options }))}
    </Text>
  );
}

/** Says when a custom status ends, in the current user's time zone and format. */
export const CustomStatusExpiry = withObservables([], ({ database }) => ({
  timezone: observeTimezone(database),
  isMilitaryTime: observeDisplayPreference(database, Preferences.USE_MILITARY_TIME, { defaultValue: false }),
}))(CustomStatusExpiryView);
