import { useKeyboardHeight } from '@/hooks/keyboard';
import { EmojiCategoryBar } from './EmojiCategoryBar';

/** Leaves its room to the keyboard. */
export const PickerFooter = () => (useKeyboardHeight() ? null : <EmojiCategoryBar />);
