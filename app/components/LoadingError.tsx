/*
 * Switches between two views of a failed load: a spinner while another try runs, and otherwise a
 * glyph, a title, an optional message and a retry button. It keeps no state, so the parent must
 * set `loading` after `onRetry` and clear it again when the try ends. `isOnCenterBg` picks the set
 * of colours for both views.
 */
import { useIntl } from 'react-intl';
import { Text, View } from 'react-native';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import { Button } from './Button';
import { Loading } from './Loading';

interface Props {
  /** Whether another try is under way. */
  loading?: boolean;
  title: string;
  message?: string;
  onRetry: () => void;
  /** Whether to use the colours of a screen instead of those of the channel list. */
  isOnCenterBg?: boolean;
}

/** Shown in place of something that couldn't be loaded, with a button to try again. */
export function LoadingError({ loading = false, title, message, onRetry, isOnCenterBg = false }: Props) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  // The spinner replaces the whole notice, including the button, so a second press can't start
  // another try meanwhile. It uses the same container style and so stays centred in the same
  // space.
  if (loading) {
    return <Loading containerStyle={styles.container} themeColor={isOnCenterBg ? 'buttonBg' : 'sidebarText'} />;
  }
  // The base styles hold the colours for the channel list. Each `OnCenterBg` style changes just
  // the colour, and it has to come later in its array to win.
  return (
    <View style={styles.container}>
      <View style={[styles.circle, isOnCenterBg && styles.circleOnCenterBg]}>
        <GlimmarkIcon
          name="alert-circle-outline"
          size={72}
          style={[styles.glyph, isOnCenterBg && styles.glyphOnCenterBg]}
        />
      </View>
      <Text role="heading" aria-level={2} style={[styles.title, isOnCenterBg && styles.textOnCenterBg]}>
        {title}
      </Text>
      {message && <Text style={[styles.message, isOnCenterBg && styles.textOnCenterBg]}>{message}</Text>}
      <Button
        theme={theme}
        size="lg"
        buttonType={isOnCenterBg ? 'default' : 'inverted'}
        text={formatMessage({ id: t('post_list.load_error.retry'), defaultMessage: 'Retry' })}
        onPress={onRetry}
        buttonContainerStyle={styles.button}
      />
    </View>
  );
}

/**
 * The circle's radius of 60 is half its side of 120. `textOnCenterBg` serves both title and
 * message, which have different colours on the channel list but share one on a screen.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, sidebarHeaderTextColor, sidebarText }) => ({
  container: { alignItems: 'center', flex: 1, justifyContent: 'center', padding: 20 },
  circle: {
    alignItems: 'center',
    backgroundColor: changeOpacity(sidebarText, 0.08),
    borderRadius: 60,
    height: 120,
    justifyContent: 'center',
    width: 120,
  },
  circleOnCenterBg: { backgroundColor: changeOpacity(centerChannelColor, 0.08) },
  glyph: { color: changeOpacity(sidebarText, 0.48) },
  glyphOnCenterBg: { color: changeOpacity(centerChannelColor, 0.48) },
  title: { ...typography('Heading', 400), color: sidebarHeaderTextColor, marginTop: 20, textAlign: 'center' },
  message: { ...typography('Body', 200), color: sidebarText, marginTop: 4, textAlign: 'center' },
  textOnCenterBg: { color: centerChannelColor },
  button: { marginTop: 24 },
}));
