import { memo } from 'react';
import { type StyleProp, StyleSheet, Text, type TextStyle } from 'react-native';
import { parseMarkdown } from '@/utils/markdown/parse';
import { addEditedIndicator } from '@/utils/markdown/passes';
import { EditedIndicator } from './EditedIndicator';
import { type Drawing, renderTree } from './render_tree';
import { ScopedEmoji } from './ScopedEmoji';

interface Props {
  value: string;
  baseTextStyle?: StyleProp<TextStyle>;
  isEdited?: boolean;
}

/** Draws a message that consists only of emoji in a large size. */
export const JumboEmoji = memo(function JumboEmoji({ value, baseTextStyle, isEdited }: Props) {
  // An indented line would be parsed as code.
  const document = parseMarkdown(value.replace(/^[ \t]+/gm, ''));
  const large = [baseTextStyle, styles.large];
  const lineBreak = () => <Text style={large}>{'\n'}</Text>;
  const characters = ({ node }: Drawing) => <Text style={[large, styles.opaque]}>{node.literal}</Text>;
  return renderTree(isEdited ? addEditedIndicator(document.copy()) : document, {
    paragraph: ({ children }) => <Text selectable={false}>{children()}</Text>,
    emoji: ({ node: { fields, literal } }) => (
      <ScopedEmoji emojiName={fields.name ?? ''} literal={literal} textStyle={large} />
    ),
    text: characters,
    hardBreak: lineBreak,
    softBreak: lineBreak,
    editedIndicator: ({ node }) => <EditedIndicator followsText={Boolean(node.prev)} style={baseTextStyle} />,
  });
});

const styles = StyleSheet.create({
  large: { fontSize: 50, lineHeight: 60 },
  // Emoji are as transparent as the text's colour, so this must be opaque.
  opaque: { color: '#000' },
});
