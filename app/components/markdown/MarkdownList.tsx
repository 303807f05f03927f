import { createContext, type ReactNode, use } from 'react';
import { type StyleProp, StyleSheet, Text, type TextStyle, View } from 'react-native';
import { textSized } from '@/theme/typography';

interface ListProps {
  ordered: boolean;
  start?: number;
  itemCount: number;
  children: ReactNode;
}

/** How many digits the largest number of a numbered list has; 0 in a bulleted list. */
const DigitsContext = createContext(0);

export const MarkdownList = ({ ordered, start = 1, itemCount, children }: ListProps) => (
  <View role="list">
    <DigitsContext value={ordered ? String(start + itemCount - 1).length : 0}>{children}</DigitsContext>
  </View>
);

interface ItemProps {
  index: number;
  /** How many lists are around this one. */
  level: number;
  /** On which side the number or dot stands: that of the whole list, so that it looks like one. */
  direction?: 'ltr' | 'rtl';
  bulletStyle?: StyleProp<TextStyle>;
  children: ReactNode;
}

export function MarkdownListItem({ index, level, direction, bulletStyle, children }: ItemProps) {
  const digits = use(DigitsContext);
  const bullet = level % 2 ? '•' : '◦';
  return (
    <View role="listitem" dir={direction} style={styles.item}>
      <View style={[styles.bullet, { width: textSized(digits ? 9 * digits + 7 : 15) }]}>
        <Text aria-hidden={!digits} dir={direction} style={[bulletStyle, styles.unbroken]}>
          {digits ? `${index}.` : bullet}
        </Text>
      </View>
      <View style={styles.content}>{children}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  item: { flexDirection: 'row', gap: 5 },
  bullet: { alignItems: 'flex-end' },
  unbroken: { whiteSpace: 'pre' },
  content: { flex: 1 },
});
