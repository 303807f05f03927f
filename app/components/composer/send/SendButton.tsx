import { useIntl } from 'react-intl';
import { Pressable, View } from 'react-native';
import { partId } from '@/components/part_id';
import { dimsOnPress } from '@/components/press_feedback';
import { ICON_SIZE } from '@/constants/post_draft';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  disabled: boolean;
  sendMessage: () => void;
  testID?: string;
}

const LABEL = { id: t('create_post.send'), defaultMessage: 'Send message' };

export function SendButton({ disabled, sendMessage, testID }: Props) {
  const styles = getStyleSheet(useTheme());
  return (
    <Pressable
      role="button"
      aria-label={useIntl().formatMessage(LABEL)}
      disabled={disabled}
      onPress={() => sendMessage()}
      style={dimsOnPress(styles.target)}
      testID={partId(testID, disabled ? 'send.button.disabled' : 'send.button')}
    >
      <View style={[styles.button, disabled && styles.disabledButton]}>
        <GlimmarkIcon name="send" size={ICON_SIZE} style={disabled ? styles.disabledGlyph : styles.glyph} />
      </View>
    </Pressable>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ buttonBg, buttonColor }) => ({
  target: { paddingRight: 8, paddingVertical: 6, width: 88 },
  button: { alignItems: 'center', backgroundColor: buttonBg, borderRadius: 4, height: 32, justifyContent: 'center' },
  disabledButton: { backgroundColor: changeOpacity(buttonBg, 0.3) },
  glyph: { color: buttonColor },
  disabledGlyph: { color: changeOpacity(buttonColor, 0.5) },
}));
