import { View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { FormattedTime } from '@/components/formatted/FormattedTime';
import { EphemeralNote } from '@/components/post/header/EphemeralNote';
import { getHeaderStyles } from '@/components/post/header/header_styles';
import { SYSTEM } from '@/components/post/post_author';
import { useTheme } from '@/theme/theme_context';

interface Props {
  createAt: number;
  isEphemeral?: boolean;
  isMilitaryTime: boolean;
  /** The user's time zone, or "" for the device's. */
  timezone: string;
}

export function SystemHeader({ createAt, isEphemeral, ...clock }: Props) {
  const styles = getHeaderStyles(useTheme());
  return (
    <View style={styles.line}>
      <FormattedText {...SYSTEM} style={styles.name} testID="post_header.display_name" />
      <FormattedTime {...clock} value={createAt} style={styles.systemTime} testID="post_header.date_time" />
      {isEphemeral && <EphemeralNote style={styles.systemTime} />}
    </View>
  );
}
