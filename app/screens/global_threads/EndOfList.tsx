/*
 * Closes the list of threads with a line that says so and advises a search for older ones, next to
 * a small drawing. It takes no props, so whoever shows it decides when the end has been reached.
 */
import { View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { SpeechBubble } from '@/components/illustrations/SpeechBubble';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { quietText } from '@/utils/theme/color';

const TITLE = { id: t('threads.end_of_list.title'), defaultMessage: "That's the end of the list!" };
const SUBTITLE = {
  id: t('threads.end_of_list.subtitle'),
  defaultMessage: "If you're looking for older conversations, try searching instead",
};

export function EndOfList() {
  const styles = getStyleSheet(useTheme());
  return (
    <View style={styles.row}>
      <SearchHint />
      <View style={styles.texts}>
        <FormattedText {...TITLE} style={styles.title} />
        <FormattedText {...SUBTITLE} style={styles.subtitle} />
      </View>
    </View>
  );
}

/**
 * The colours set here are fixed and don't follow the theme. The handle comes before the lens, so
 * the ring lies over its inner end. The lens spans 36 to 62 across and overlaps the bubble, which
 * ends at 47 and shows through the partly clear fill.
 */
const SearchHint = () => (
  <svg aria-hidden width={72} height={48} viewBox="0 0 72 48" fill="none" strokeLinecap="round">
    <SpeechBubble x={1} y={2} width={46} dots="#fff" />
    <path d="M59 35l10 10" stroke="#8d93a5" strokeWidth={5} />
    <circle cx={49} cy={25} r={13} fill="#fff" fillOpacity={0.72} stroke="#8d93a5" strokeWidth={3} />
    <path d="M42 23a8 8 0 0 1 6-5" stroke="#babec9" strokeWidth={2} />
  </svg>
);

/**
 * `texts` takes the width beside the drawing, so long translations wrap there.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  row: { alignItems: 'center', flexDirection: 'row', gap: 16, padding: 20, paddingBottom: 40 },
  texts: { flex: 1 },
  title: { ...typography('Heading', 300), color: centerChannelColor },
  subtitle: { ...typography('Body', 100), color: quietText(centerChannelColor) },
}));
