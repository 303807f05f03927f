import type { ReactNode } from 'react';
import { Modal } from 'react-native';
import { toMilliseconds } from '@/constants/duration';
import { useWindowDimensions } from '@/hooks/device';
import type { Bounds } from '@/utils/theme/svg_path';
import { HighlightItem } from './HighlightItem';

interface Props {
  /** The element's place in the window. Nothing is shown while `endX` is 0, because it wasn't measured yet. */
  itemBounds: Bounds;
  itemBorderRadius?: number;
  onDismiss: () => void;
  /** Is called one second after each layout. */
  onShow?: () => void;
  /** Are drawn above the dimmed window. */
  children: ReactNode;
}

/** Dims the window except for one element. */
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
