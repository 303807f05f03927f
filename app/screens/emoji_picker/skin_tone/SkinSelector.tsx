/*
 * Offers the hand emoji in each of the `TONES` as a group of radio buttons, and saves the pressed
 * one as a preference on the current server. It holds no choice of its own: the mark follows
 * `selected`, and so moves only when the parent passes a new value. The parent hears of a press
 * through `onSelectSkin`, after the saving has ended.
 */
import { useIntl } from 'react-intl';
import { Text, View } from 'react-native';
import { savePreferredSkinTone } from '@/actions/remote/preference';
import type { SkinCode } from '@/constants/emoji';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { TouchableEmoji } from '@/screens/emoji_picker/TouchableEmoji';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { fixedSize, typography } from '@/theme/typography';
import { TONES } from '@/utils/emoji/categories';
import { withSkinTone } from '@/utils/emoji/emoji';
import { changeOpacity } from '@/utils/theme/color';

/**
 * Shared with `SkinToneSelector`, whose single hand carries the same words as its accessible
 * label.
 */
export const DEFAULT_SKIN_TONE = { id: t('default_skin_tone'), defaultMessage: 'Default Skin Tone' };

interface Props {
  /**
   * Compared with the code of each tone. If none is equal, no radio button is checked.
   */
  selected: SkinCode;
  /** Called when the choice has been saved, or saving has failed. */
  onSelectSkin: () => void;
}

/** A hand in each skin tone. A press saves that tone as the user's preference. */
export function SkinSelector({ selected, onSelectSkin }: Props) {
  const { formatMessage } = useIntl();
  const serverUrl = useServerUrl();
  const styles = getStyleSheet(useTheme());
  const label = formatMessage(DEFAULT_SKIN_TONE);
  return (
    <View aria-label={label} role="radiogroup" style={styles.selector}>
      <Text numberOfLines={2} style={styles.label}>
        {label}
      </Text>
      <View style={styles.tones}>
        {TONES.map(({ code, ...message }) => (
          <TouchableEmoji
            key={code}
            aria-checked={code === selected}
            aria-label={formatMessage(message)}
            name={withSkinTone('hand', code)}
            onEmojiPress={() => savePreferredSkinTone(serverUrl, code).then(onSelectSkin)}
            role="radio"
            size={28}
            style={[styles.tone, code === selected && styles.selected]}
          />
        ))}
      </View>
    </View>
  );
}

/**
 * The label has a fixed text size and is at most 57 wide, which leaves the rest of the row to the
 * tones. A tone is 42 wide where there is room, and may shrink on a narrow screen.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ buttonBg, centerChannelColor }) => ({
  selector: { alignItems: 'center', flex: 1, flexDirection: 'row', gap: 16 },
  label: { ...fixedSize(typography('Body', 75, 'SemiBold')), color: centerChannelColor, maxWidth: 57 },
  tones: { flex: 1, flexDirection: 'row', justifyContent: 'space-between' },
  tone: { borderRadius: 4, flexShrink: 1, height: 38, width: 42 },
  selected: { backgroundColor: changeOpacity(buttonBg, 0.08) },
}));
