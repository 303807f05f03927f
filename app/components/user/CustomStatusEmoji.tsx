import { EmojiWrapper } from '@/components/emoji/EmojiWrapper';
import type { EmojiProps } from '@/components/emoji/emoji_props';
import type { UserCustomStatus } from '@/types/user';

interface Props {
  customStatus: UserCustomStatus;
  emojiSize?: number;
  style?: EmojiProps['commonStyle'];
}

export const CustomStatusEmoji = ({ customStatus: { emoji }, emojiSize = 16, style }: Props) =>
  emoji ? <EmojiWrapper emojiName={emoji} size={emojiSize} commonStyle={style} /> : null;
