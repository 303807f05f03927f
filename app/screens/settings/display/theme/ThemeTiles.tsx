/*
 * Shows the allowed themes as a wrapping group of radio tiles, each with a thumbnail and the
 * theme's name. The parent owns the selection: a press passes the whole theme up, and the check
 * mark moves when `selectedTheme` changes. Each tile deals with two themes, the one it offers and
 * the one the app is using.
 */
import { Pressable, Text, View } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { Preferences } from '@/constants';
import type { Theme, ThemeKey } from '@/constants/preferences';
import { useIsTablet } from '@/hooks/device';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import { ThemeThumbnail } from './ThemeThumbnail';

interface Props {
  allowedThemeKeys: readonly ThemeKey[];
  /** The `type` of the selected theme. */
  selectedTheme: string;
  onThemeChange: (theme: Theme) => void;
}

export function ThemeTiles({ allowedThemeKeys, selectedTheme, onThemeChange }: Props) {
  const styles = getStyleSheet(useTheme());
  // Keeps the order of the allowed keys. Keys serve for the lookup, while the selection is
  // compared by `type`; a selected type without a tile leaves all of them unchecked.
  const themes = allowedThemeKeys.map((key) => Preferences.THEMES[key]);
  return (
    <View role="radiogroup" style={styles.tiles}>
      {themes.map((theme) => (
        <ThemeTile key={theme.type} theme={theme} selected={theme.type === selectedTheme} action={onThemeChange} />
      ))}
    </View>
  );
}

function ThemeTile({ theme, selected, action }: { theme: Theme; selected: boolean; action: (theme: Theme) => void }) {
  // Colours the frame, label and check mark, so that these fit the present screen. The offered
  // `theme` colours just the thumbnail.
  const activeTheme = useTheme();
  const styles = getStyleSheet(activeTheme);
  // Four tiles to a row on a tablet, two elsewhere.
  const width = useIsTablet() ? '25%' : '50%';
  // A selected tile draws both frames in `buttonBg`. Otherwise a translucent text colour lies over
  // the opaque background colour, which gives a muted line.
  const { buttonBg, centerChannelBg, centerChannelColor } = activeTheme;
  return (
    <Pressable
      role="radio"
      aria-checked={selected}
      onPress={() => action(theme)}
      style={dimsOnPress([styles.tile, { width }])}
    >
      <View>
        <ThemeThumbnail
          borderColorBase={selected ? buttonBg : centerChannelBg}
          borderColorMix={selected ? buttonBg : changeOpacity(centerChannelColor, 0.16)}
          theme={theme}
        />
        {selected && <GlimmarkIcon name="check-circle" size={31.2} style={styles.check} />}
      </View>
      <Text style={styles.label}>{theme.type}</Text>
    </Pressable>
  );
}

/**
 * The space between tiles is padding within them. Widths in React Native include padding, so two
 * tiles of 50% fill a row exactly, whereas a gap between them would push the second onto the next
 * line.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, sidebarTextActiveBorder }) => ({
  tiles: { flexDirection: 'row', flexWrap: 'wrap', paddingBottom: 16, paddingHorizontal: 8 },
  tile: { gap: 8, padding: 8 },
  check: { bottom: 5, color: sidebarTextActiveBorder, position: 'absolute', right: 5 },
  label: { ...typography('Body', 200), color: centerChannelColor },
}));
