/*
 * Wraps `OptionItem` with the spacing and typography of the settings screens. The caller's props
 * are spread after these looks, so a style passed in replaces the default as a whole and isn't
 * merged with it.
 */
import { Platform } from '@platform/react_native/platform';
import { OptionItem, type OptionItemProps } from '@/components/option/OptionItem';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

/** An option on a settings screen. If selected, it has a check mark on an iPhone, and otherwise a radio button. */
export function SettingOption(props: OptionItemProps) {
  const styles = getStyleSheet(useTheme());
  // An empty description counts as none, so the row keeps the smaller padding.
  const isHigh = Boolean(props.description);
  const looks = {
    containerStyle: [styles.row, isHigh && styles.highRow],
    optionLabelTextStyle: [styles.label, isHigh && styles.highLabel],
    optionDescriptionTextStyle: styles.description,
    wrapsLabel: true,
  };
  // `type` has to follow the spread, or the `select` in the props would overwrite it. Other types
  // pass through unchanged.
  if (props.type === 'select' && Platform.OS === 'android') return <OptionItem {...looks} {...props} type="radio" />;
  return <OptionItem {...looks} {...props} />;
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  row: { paddingHorizontal: 20, paddingVertical: 8 },
  highRow: { paddingVertical: 12 },
  label: { ...typography('Body', 200, 'Regular'), color: centerChannelColor },
  highLabel: { marginBottom: 4 },
  description: { ...typography('Body', 75, 'Regular'), color: changeOpacity(centerChannelColor, 0.64) },
}));
