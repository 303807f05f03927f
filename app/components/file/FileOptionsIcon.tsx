import { useIntl } from 'react-intl';
import { Pressable } from 'react-native';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  onPress: () => void;
  selected?: boolean;
  disabled?: boolean;
}

export function FileOptionsIcon({ onPress, selected = false, disabled }: Props) {
  const styles = getStyleSheet(useTheme());
  const label = useIntl().formatMessage({ id: t('post.options.title'), defaultMessage: 'Options' });
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-expanded={selected}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.button, (selected || pressed) && styles.selected]}
    >
      <GlimmarkIcon name="dots-horizontal" size={18} style={styles.glyph} />
    </Pressable>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ buttonBg, centerChannelColor }) => ({
  button: { alignItems: 'center', borderRadius: 4, height: 44, justifyContent: 'center', marginRight: 8, width: 44 },
  selected: { backgroundColor: changeOpacity(buttonBg, 0.08) },
  glyph: { color: changeOpacity(centerChannelColor, 0.56) },
}));
