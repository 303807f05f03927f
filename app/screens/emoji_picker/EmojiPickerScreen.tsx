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
  /** Called with "" if the user chooses the icon of `file` or `imageUrl` instead of an emoji. */
  onEmojiPress: (name: string) => void;
}

/** Lets the user pick one emoji, and closes. */
export function EmojiPickerScreen({ componentId, closeButtonId, onEmojiPress, file, imageUrl }: Props) {
  const [isTablet] = useState(useIsTablet()); // fixed when the screen opens, since the screen keeps its form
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
