import { useIntl } from 'react-intl';
import { Pressable, StyleSheet, View } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { changeOpacity } from '@/utils/theme/color';
import { ON_BAR } from './bar_styles';

interface Props {
  color?: string;
  /** Whether the bar stays, and another button takes the place of this one. */
  keepsBar?: boolean;
  onPress: () => void;
}

/** The cross at the end of a bar. It is as high as the bar. */
export function BarCloseButton({ color = ON_BAR, keepsBar = false, onPress }: Props) {
  const label = useIntl().formatMessage({ id: t('mobile.calls_dismiss'), defaultMessage: 'Dismiss' });
  return (
    // What follows a region takes the focus from a button that goes.
    <View dataSet={keepsBar ? undefined : { region: '' }} style={styles.end}>
      <Pressable aria-label={label} onPress={onPress} role="button" style={dimsOnPress(styles.button)}>
        <GlimmarkIcon color={changeOpacity(color, 0.72)} name="close" size={18} />
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  end: { flexDirection: 'row' },
  button: { alignItems: 'center', justifyContent: 'center', width: 44 },
});
