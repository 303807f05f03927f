import type { ComponentType } from 'react';
import { StyleSheet, Text } from 'react-native';
import { makeStyleSheetFromSize } from '@/theme/style_sheet';
import { charactersOf, EmojiIndicesByAlias, Emojis } from '@/utils/emoji/tables';
import { CustomEmoji } from './CustomEmoji';
import { EmojiPicture } from './EmojiPicture';
import type { CustomEmojiProps, EmojiProps } from './emoji_props';
import vorlinde from './vorlinde.png';

/** Built-in emoji without characters, by the names of their files. */
const PICTURES: Readonly<Record<string, string>> = { 'vorlinde.png': vorlinde };

interface Props extends EmojiProps {
  /** Draws emoji that aren't built in. */
  Custom?: ComponentType<CustomEmojiProps>;
}

/** Draws a built-in emoji, or else one of the server's custom emoji. */
export function Emoji({ emojiName, Custom = CustomEmoji, ...props }: Props) {
  const name = emojiName.trim();
  const emoji = Emojis[EmojiIndicesByAlias.get(name) ?? -1];
  if (emoji && !emoji.fileName) {
    const size = props.size === undefined ? null : getSizes(props.size).characters;
    return (
      <Text style={[props.commonStyle, props.textStyle, styles.characters, size]} testID={props.testID}>
        {charactersOf(emoji)}
      </Text>
    );
  }
  const size = props.size ?? getFontSize(props.textStyle);
  if (!emoji) return <Custom {...props} name={name} size={size} />;
  const uri = PICTURES[emoji.fileName ?? ''];
  return uri ? <EmojiPicture {...props} name={name} size={size} uri={uri} /> : null;
}

function getFontSize(textStyle: EmojiProps['textStyle']) {
  const { fontSize } = StyleSheet.flatten(textStyle) ?? {};
  return typeof fontSize === 'number' ? fontSize : undefined;
}

const getSizes = makeStyleSheetFromSize((size) => ({ characters: { fontSize: size } }));

const styles = StyleSheet.create({ characters: { color: '#000' } });
