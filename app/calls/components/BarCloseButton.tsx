import { useIntl } from 'react-intl';
import { Pressable, StyleSheet } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { changeOpacity } from '@/utils/theme/color';
import { ON_BAR } from './bar_styles';

/** The cross at the end of a bar. It is as high as the bar. */
export function BarCloseButton({ color = ON_BAR, onPress }: { color?: string; onPress: () => void }) {
  const label = useIntl().formatMessage({ id: t('mobile.calls_dismiss'), defaultMessage: 'Dismiss' });
  return (
    <Pressable aria-label={label} onPress={onPress} role="button" style={dimsOnPress(styles.button)}>
      <GlimmarkIcon color={changeOpacity(color, 0.72)} name="close" size={18} />
    </Pressable>
  );
}

const styles = StyleSheet.create({ button: { alignItems: 'center', justifyContent: 'center', width: 44 } });
