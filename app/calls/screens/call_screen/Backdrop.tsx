import { useIntl } from 'react-intl';
import { Pressable, StyleSheet } from 'react-native';
import { t } from '@/i18n/messages';

export interface BackdropProps {
  isLandscape: boolean;
  onPressBeside: () => void;
}

const TOGGLE = { id: t('mobile.calls_toggle_controls'), defaultMessage: 'Show or hide the controls' };

/** Fills its parent, and takes the presses that bring the controls. Upright they always show, so nobody is told of it. */
export function Backdrop({ isLandscape, onPressBeside }: BackdropProps) {
  const { formatMessage } = useIntl();
  const reading = isLandscape
    ? ({ role: 'button', 'aria-label': formatMessage(TOGGLE) } as const)
    : ({ tabIndex: -1 } as const);
  return <Pressable {...reading} onPress={onPressBeside} style={[StyleSheet.absoluteFill, styles.backdrop]} />;
}

const styles = StyleSheet.create({ backdrop: { cursor: 'auto' } });
