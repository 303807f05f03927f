/*
 * Passes a custom status's emoji on to `EmojiWrapper`, 16 in size by default, and renders nothing
 * if the status has no emoji.
 */
import type { ApiCustomStatus } from '@/types/user';
import { EmojiWrapper } from './EmojiWrapper';
import type { EmojiProps } from './emoji_props';

interface Props {
  customStatus: ApiCustomStatus;
  emojiSize?: number;
  style?: EmojiProps['commonStyle'];
}

export const CustomStatusEmoji = ({ customStatus: { emoji }, emojiSize = 16, style }: Props) =>
  emoji ? <EmojiWrapper emojiName={emoji} size={emojiSize} commonStyle={style} /> : null;
