/*
 * Draws the round close button that overhangs a file's preview and hands each press to `onPress`;
 * the removal and the move of the focus are up to the caller.
 */
import { keepsFocus } from '@platform/react_native/keeps_focus';
import { useIntl } from 'react-intl';
import { Pressable, View } from 'react-native';
import { TouchMargin } from '@/components/TouchMargin';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

/**
 * The label carries the file's name, so that the buttons of several files can be told apart by a
 * screen reader.
 */
const LABEL = { id: t('mobile.file_upload.remove'), defaultMessage: 'Remove {name}' };
const SIZE = 24;
const MARGIN = { bottom: 4, left: 4, right: 10, top: 10 };

/** The button that removes a file, at the top right corner of its preview. */
export function UploadRemove({ name, onPress }: { name: string; onPress: () => void }) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  return (
    <View {...keepsFocus} style={styles.corner}>
      <Pressable
        role="button"
        aria-label={formatMessage(LABEL, { name })}
        onPress={onPress}
        style={({ pressed }) => [styles.circle, pressed && styles.pressed]}
      >
        <TouchMargin size={MARGIN} />
        <GlimmarkIcon name="close-circle" size={SIZE} color={changeOpacity(theme.centerChannelColor, 0.64)} />
      </Pressable>
    </View>
  );
}

/**
 * With an offset of -9, 15 of the button's 24 points lie over the preview and 9 stick out.
 * `UploadItem` therefore renders it beside the preview, whose style clips what overflows.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg }) => ({
  corner: { position: 'absolute', right: -9, top: -9 },
  circle: {
    alignItems: 'center',
    backgroundColor: centerChannelBg,
    borderRadius: SIZE / 2,
    height: SIZE,
    justifyContent: 'center',
    width: SIZE,
  },
  pressed: { opacity: 0.72 },
}));
