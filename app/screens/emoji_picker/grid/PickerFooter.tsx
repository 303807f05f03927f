import { useKeyboardHeight } from '@/hooks/keyboard';
import { EmojiCategoryBar } from './EmojiCategoryBar';

/** The category bar. It is hidden while the keyboard is open. */
export const PickerFooter = () => (useKeyboardHeight() ? null : <EmojiCategoryBar />);
