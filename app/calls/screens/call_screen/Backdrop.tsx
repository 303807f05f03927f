import { useIntl } from 'react-intl';
import { Pressable, StyleSheet } from 'react-native';
import { t } from '@/i18n/messages';

export interface BackdropProps {
  isLandscape: boolean;
  /** Whether the controls show. */
  hasControls: boolean;
  onPressBeside: () => void;
}

const TOGGLE = { id: t('mobile.calls_toggle_controls'), defaultMessage: 'Show or hide the controls' };

/**
 * Fills its parent, and calls `onPressBeside` to show or hide the controls. In portrait the controls always show, so
 * screen readers don't announce it as a button.
 */
export function Backdrop({ isLandscape, hasControls, onPressBeside }: BackdropProps) {
  const { formatMessage } = useIntl();
  const reading = isLandscape
    ? ({ role: 'button', 'aria-label': formatMessage(TOGGLE), 'aria-expanded': hasControls } as const)
    : ({ tabIndex: -1 } as const);
  return <Pressable {...reading} onPress={onPressBeside} style={[StyleSheet.absoluteFill, styles.backdrop]} />;
}

const styles = StyleSheet.create({ backdrop: { cursor: 'auto' } });
