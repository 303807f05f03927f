/*
 * Draws the row that tells when the custom status will be cleared, and opens the choice of another
 * time when it is pressed. For a chosen date and time it shows the moment in `expiresAt`, and for
 * another duration the text that `CST` has for it. It keeps no state, as both values come from the
 * screen's working status.
 */
import { useIntl } from 'react-intl';
import { Pressable } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { dimsOnPress } from '@/components/press_feedback';
import { CustomStatusExpiry } from '@/components/user/CustomStatusExpiry';
import { CustomStatusText } from '@/components/user/CustomStatusText';
import { CST, CustomStatusDurationEnum } from '@/constants/custom_status';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { isRightToLeft } from '@/i18n/locale';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';
import { getBlockStyles } from './block_styles';
import type { WorkingStatus } from './working_status';

interface Props extends Pick<WorkingStatus, 'duration' | 'expiresAt'> {
  onOpenClearAfterModal: () => void;
}

export function ClearAfter({ duration, expiresAt, onOpenClearAfterModal }: Props) {
  const { formatMessage, locale } = useIntl();
  const theme = useTheme();
  const styles = getBlockStyles(theme);
  const color = changeOpacity(theme.centerChannelColor, 0.5);
  // This is false for a left-to-right language, and React Native skips false entries in a style
  // array.
  const side = isRightToLeft(locale) && styles.first;
  // Without this, two quick taps could open the next screen twice.
  const open = usePreventDoubleTap(onOpenClearAfterModal);
  return (
    <Pressable role="button" onPress={open} style={dimsOnPress(styles.row)} testID="custom_status.clear_after.action">
      <FormattedText id={t('mobile.custom_status.clear_after')} defaultMessage="Clear After" style={styles.label} />
      {duration === CustomStatusDurationEnum.DATE_AND_TIME ? (
        <CustomStatusExpiry time={expiresAt} theme={theme} textStyles={[{ color }, side]} />
      ) : (
        <CustomStatusText text={formatMessage(CST[duration])} textStyle={[{ fontSize: 15 }, side]} />
      )}
      <GlimmarkIcon name="chevron-right" size={24} color={color} />
    </Pressable>
  );
}
