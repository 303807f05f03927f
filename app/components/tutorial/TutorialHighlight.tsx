import type { ReactNode } from 'react';
import { Modal } from 'react-native';
import { toMilliseconds } from '@/constants/duration';
import { useWindowDimensions } from '@/hooks/device';
import type { Bounds } from '@/utils/theme/svg_path';
import { HighlightItem } from './HighlightItem';

interface Props {
  /** In the window. It hasn't been measured while `endX` is 0, and nothing shows. */
  itemBounds: Bounds;
  itemBorderRadius?: number;
  onDismiss: () => void;
  /** A second after it was laid out, each time. */
  onShow?: () => void;
  /** Drawn over the dimmed window. */
  children: ReactNode;
}

/** Points at one element by dimming all else. */
export function TutorialHighlight({ itemBounds, itemBorderRadius, onDismiss, onShow, children }: Props) {
  const { width, height } = useWindowDimensions();
  return (
    <Modal
      animationType="fade"
      onDismiss={onDismiss}
      onRequestClose={onDismiss}
      transparent
      visible={itemBounds.endX > 0}
    >
      <HighlightItem
        borderRadius={itemBorderRadius}
        height={height}
        itemBounds={itemBounds}
        onDismiss={onDismiss}
        onLayout={() => onShow && setTimeout(onShow, toMilliseconds({ seconds: 1 }))}
        width={width}
      />
      {children}
    </Modal>
  );
}
