import { StyleSheet } from 'react-native';
import type { CallReaction } from '@/calls/utils/records';
import { EmojiWrapper } from '@/components/emoji/EmojiWrapper';
import { typography } from '@/theme/typography';
import { ON_BAR } from './bar_styles';

type Props = CallReaction['emoji'] & { size: number; maxWidth: number; color?: string };

/** The emoji of a reaction. Where it isn't known, its text stands in, or else its name. */
export const ReactionEmoji = ({ name, literal = `:${name}:`, size, maxWidth, color = ON_BAR }: Props) => (
  <EmojiWrapper emojiName={name} literal={literal} size={size} textStyle={[styles.text, { color, maxWidth }]} />
);

const styles = StyleSheet.create({
  text: {
    ...typography('Body', 75),
    overflow: 'hidden',
    textOverflow: 'ellipsis',
    whiteSpace: 'nowrap',
  },
});
