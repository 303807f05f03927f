import { CustomEmojiView } from '@/components/emoji/CustomEmojiView';
import { Emoji } from '@/components/emoji/Emoji';
import type { CustomEmojiProps, EmojiProps } from '@/components/emoji/emoji_props';
import { useMarkdownScope } from './markdown_scope';

/** Draws an emoji without subscribing to the database. Custom emoji are taken from `MarkdownScopeContext`. */
export const ScopedEmoji = (props: EmojiProps) => <Emoji {...props} Custom={FromScope} />;

function FromScope(props: CustomEmojiProps) {
  const { customEmojis, enableCustomEmoji } = useMarkdownScope();
  const id = customEmojis.get(props.name);
  return <CustomEmojiView {...props} isEnabled={enableCustomEmoji} stored={id ? [{ id }] : []} />;
}
