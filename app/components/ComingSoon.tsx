/*
 * Fills its space with a header and, centred below it, a glyph in a pale circle above an
 * explanation. The optional `componentId` decides how it behaves: with one it acts as a screen,
 * with a back button and a native ID from the security manager, and without one it has neither.
 * Colours come from the theme through the style sheet at the end.
 */
import { View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { NavHeader } from '@/components/header/NavHeader';
import type { GlyphName } from '@/constants/glyphs';
import { useDefaultHeaderHeight } from '@/hooks/header_height';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { popTopScreen } from '@/navigation/navigation';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { CatalogueText } from '@/utils/client_error';
import { changeOpacity } from '@/utils/color';

interface Props {
  title: string;
  /** What isn't there yet. */
  text: CatalogueText;
  glyph: GlyphName;
  /** Of the screen that it is. A part of one leads nowhere back. */
  componentId?: string;
}

/** Takes the place of a screen, or of a part of one, that isn't built yet. */
export function ComingSoon({ title, text, glyph, componentId }: Props) {
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  // This height changes at run time, so it is merged in as an inline style instead of being part
  // of the themed style sheet.
  const paddingTop = useDefaultHeaderHeight();
  return (
    <View
      nativeID={componentId && SecurityManagerSingleton.getShieldScreenId(componentId)}
      style={[styles.screen, { paddingTop }]}
    >
      <NavHeader
        title={title}
        showBackButton={componentId !== undefined}
        onBackPress={() => popTopScreen(componentId)}
      />
      <View style={styles.content}>
        <View style={styles.circle}>
          <GlimmarkIcon name={glyph} size={48} color={changeOpacity(theme.centerChannelColor, 0.48)} />
        </View>
        <FormattedText {...text} style={styles.text} />
      </View>
    </View>
  );
}

/**
 * The circle's radius of 48 is half its side of 96, so change both together. The text stops at a
 * width of 320 to keep its lines short on wide screens.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor }) => ({
  screen: { backgroundColor: centerChannelBg, flex: 1 },
  content: { alignItems: 'center', flex: 1, justifyContent: 'center', padding: 32 },
  circle: {
    alignItems: 'center',
    backgroundColor: changeOpacity(centerChannelColor, 0.08),
    borderRadius: 48,
    height: 96,
    justifyContent: 'center',
    width: 96,
  },
  text: {
    ...typography('Body', 200),
    color: changeOpacity(centerChannelColor, 0.72),
    marginTop: 24,
    maxWidth: 320,
    textAlign: 'center',
  },
}));
