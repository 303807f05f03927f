import { Pressable, Text, View } from 'react-native';
import { FormattedDate } from '@/components/formatted/FormattedDate';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { ApiFileInfo } from '@/types/file';
import { getFormattedFileSize } from '@/utils/file/file_size';
import { changeOpacity } from '@/utils/theme/color';
import type { Clock } from '@/utils/time/time_text';

interface Props {
  file: ApiFileInfo;
  channelName?: string;
  /** With it, the file's date is shown. */
  clock?: Clock;
  disabled?: boolean;
  onPress: () => void;
}

const DATE_FORMAT = { month: 'short', day: 'numeric', hour: 'numeric', minute: 'numeric' } as const;

/** The texts on a file's card. */
export function FileInfo({ file, channelName, clock, disabled, onPress }: Props) {
  const styles = getStyleSheet(useTheme());
  return (
    <Pressable
      role="button"
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.info, pressed && styles.pressed]}
    >
      <Text numberOfLines={1} style={styles.name}>
        {file.name.trim()}
      </Text>
      <View style={styles.details}>
        {channelName ? (
          <Text numberOfLines={1} style={styles.channel}>
            {channelName}
          </Text>
        ) : null}
        <Text numberOfLines={1} style={styles.facts}>
          {getFormattedFileSize(file.size)}
          {clock && file.create_at ? (
            <>
              {' • '}
              <FormattedDate value={file.create_at} format={DATE_FORMAT} {...clock} />
            </>
          ) : null}
        </Text>
      </View>
    </Pressable>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  info: { alignSelf: 'stretch', flex: 1, justifyContent: 'center', paddingRight: 10, paddingVertical: 6 },
  pressed: { opacity: 0.5 },
  name: { ...typography('Body', 200, 'SemiBold'), color: centerChannelColor },
  details: { alignItems: 'center', flexDirection: 'row', gap: 4 },
  channel: {
    ...typography('Body', 50, 'SemiBold'),
    backgroundColor: changeOpacity(centerChannelColor, 0.08),
    borderRadius: 4,
    color: changeOpacity(centerChannelColor, 0.72),
    flexShrink: 1,
    paddingHorizontal: 4,
    paddingVertical: 2,
  },
  facts: { ...typography('Body', 75, 'Regular'), color: changeOpacity(centerChannelColor, 0.64), flexShrink: 0 },
}));
