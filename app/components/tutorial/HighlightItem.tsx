import { useIntl } from 'react-intl';
import { type LayoutChangeEvent, Pressable, StyleSheet } from 'react-native';
import { t } from '@/i18n/messages';
import { useTheme } from '@/theme/theme_context';
import { isDark } from '@/utils/theme/color';
import { type Bounds, constructRectangularPathWithBorderRadius } from '@/utils/theme/svg_path';

interface Props {
  itemBounds: Bounds;
  borderRadius?: number;
  /** The size of the window. */
  width: number;
  height: number;
  onDismiss: () => void;
  onLayout: (event: LayoutChangeEvent) => void;
}

/** Dims the window except for one element. A press anywhere dismisses it. */
export function HighlightItem({ itemBounds, borderRadius = 0, width, height, onDismiss, onLayout }: Props) {
  const { formatMessage } = useIntl();
  const { centerChannelBg } = useTheme();
  const all = { startX: 0, startY: 0, endX: width, endY: height };
  return (
    <Pressable
      role="button"
      aria-label={formatMessage({ id: t('tutorial.dismiss'), defaultMessage: 'Dismiss' })}
      onLayout={onLayout}
      onPress={onDismiss}
      style={styles.layer}
    >
      <svg aria-hidden width={width} height={height}>
        <path
          d={constructRectangularPathWithBorderRadius(all, itemBounds, borderRadius)}
          fill="black"
          fillOpacity={isDark(centerChannelBg) ? 0.6 : 0.3}
          fillRule="evenodd"
        />
      </svg>
    </Pressable>
  );
}

const styles = StyleSheet.create({ layer: { ...StyleSheet.absoluteFill, cursor: 'auto' } });
