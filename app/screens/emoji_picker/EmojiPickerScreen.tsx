import { useCallback, useState } from 'react';
import { Events } from '@/constants';
import { useIsTablet } from '@/hooks/device';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useKeyboardHeight } from '@/hooks/keyboard';
import { BottomSheet } from '@/screens/bottom_sheet/BottomSheet';
import { DeviceEvents } from '@/utils/device_events';
import { EmojiCategoryBar } from './grid/EmojiCategoryBar';
import type { DefaultChoice } from './grid/ImageEmoji';
import { Picker } from './Picker';

interface Props extends DefaultChoice {
  componentId: string;
  closeButtonId?: string;
  /** The name is empty for the choice of `imageUrl` or `file`. */
  onEmojiPress: (name: string) => void;
}

/** Lets the user pick one emoji, and closes. */
export function EmojiPickerScreen({ componentId, closeButtonId, onEmojiPress, file, imageUrl }: Props) {
  const [isTablet] = useState(useIsTablet()); // the screen stays as it was opened
  const pickAndClose = useCallback(
    (name: string) => {
      onEmojiPress(name);
      DeviceEvents.emit(Events.CLOSE_BOTTOM_SHEET);
    },
    [onEmojiPress],
  );
  const pick = usePreventDoubleTap(pickAndClose);
  return (
    <BottomSheet
      closeButtonId={closeButtonId}
      componentId={componentId}
      footerComponent={isTablet ? undefined : Footer}
      renderContent={() => <Picker file={file} imageUrl={imageUrl} isTablet={isTablet} onEmojiPress={pick} />}
      testID="emoji_picker"
    />
  );
}

/** Draws nothing while the keyboard is open, which needs the space. */
const Footer = () => (useKeyboardHeight() ? null : <EmojiCategoryBar />);
