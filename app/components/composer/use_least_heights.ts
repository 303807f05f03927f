import { Platform } from '@platform/react_native/platform';
import { useCallsAdjustment } from '@/calls/views';
import { BOTTOM_TAB_HEIGHT } from '@/constants/view';
import { useIsTablet, useSafeAreaInsets } from '@/hooks/device';
import { useKeyboardHeight } from '@/hooks/keyboard';
import { useServerUrl } from '@/hooks/server_context';
import { textSized } from '@/theme/typography';
import { useBottomInset } from './use_bottom_inset';

/** The height of the composer's frame with one line of text, but for that line. */
const FRAME = Platform.select({ ios: 60, default: 61 });
/** The space above the frame. */
const GAP = 4;

/**
 * The least heights, in a low window, of the bars of calls in a channel or thread, of its composer, and of both together.
 * The composer then shows one line of text and "Send", and on an iPhone ends with the space behind the soft keyboard.
 */
export function useLeastHeights(channelId: string, { isChannelScreen = false } = {}) {
  const inset = useBottomInset(isChannelScreen);
  const { bottom } = useSafeAreaInsets();
  const tabs = useIsTablet() && isChannelScreen ? BOTTOM_TAB_HEIGHT + bottom : 0;
  const keyboard = useKeyboardHeight() - tabs; // it covers the tab bar below a tablet's channel
  const calls = useCallsAdjustment(useServerUrl(), channelId);
  const below = Platform.OS === 'ios' ? Math.max(inset, keyboard) : inset;
  const composer = FRAME + below;
  return { calls, composer: withLine(composer), all: withLine(composer + GAP + calls) };
}

const withLine = (points: number) => `calc(${textSized(20)} + ${points}px)` as const;
