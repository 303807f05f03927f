import { withoutTraps } from '@platform/react_native/traps';
import type { CSSProperties } from 'react';
import { FlatList, StyleSheet, View } from 'react-native';
import { useTextScale } from '@/hooks/device';
import { textSized } from '@/theme/typography';
import { RIGHT_TO_LEFT } from '@/utils/text/direction';

/** The parts of one line, without its line break. */
export type CodeRow = { text: string; style?: CSSProperties }[];

interface Props {
  rows: readonly CodeRow[];
  defaultColor: string;
  background: string;
  fontFamily: string;
  fontSize?: number;
  selectable?: boolean;
  /** Whether the code fills its parent and scrolls in both directions. Then only lines near the viewport are drawn. */
  scrolls?: boolean;
}

const LEADING = 7;
const PADDING = 6;
/** More than the highest screen can show. */
const FIRST_ROWS = 80;

/** Draws numbered lines of equal height without wrapping them. */
export function CodeHighlightRenderer(props: Props) {
  const { rows, defaultColor, background, fontFamily, fontSize = 12, selectable, scrolls } = props;
  const height = fontSize + LEADING;
  const length = height * useTextScale();
  const digits = String(rows.length).length;
  const style: CSSProperties = {
    ...(selectable ? SELECTABLE : NOT_SELECTABLE),
    color: defaultColor,
    fontFamily: `${fontFamily}, monospace`,
    fontSize: textSized(fontSize),
    height: textSized(height),
    lineHeight: textSized(height),
    tabSize: 4,
    textAlign: 'left',
    whiteSpace: 'pre',
  };
  const drawRow = (row: CodeRow, index: number) => (
    <div key={index} dir="ltr" style={style} data-testid="code-line">
      <span style={NUMBER}>{`${index + 1}. `.padEnd(digits + 2)}</span>
      {row.length ? row.map(drawPiece) : <br />}
    </div>
  );
  if (!scrolls) return <View style={[styles.preview, { backgroundColor: background }]}>{rows.map(drawRow)}</View>;
  return (
    <FlatList
      data={rows}
      renderItem={({ item, index }) => drawRow(item, index)}
      getItemLayout={(_, index) => ({ index, length, offset: PADDING + index * length })}
      initialNumToRender={FIRST_ROWS}
      maxToRenderPerBatch={FIRST_ROWS}
      style={[styles.list, { backgroundColor: background }]}
      contentContainerStyle={styles.lines}
    />
  );
}

/** With a direction of its own, a Persian or Hebrew piece keeps its place in the line. */
const drawPiece = ({ text, style }: CodeRow[number], index: number) =>
  style ? (
    <span key={index} dir={RIGHT_TO_LEFT.test(text) ? 'ltr' : undefined} style={style}>
      {withoutTraps(text)}
    </span>
  ) : (
    withoutTraps(text)
  );

const SELECTABLE: CSSProperties = { userSelect: 'text', WebkitTouchCallout: 'default', WebkitUserSelect: 'text' };
const NOT_SELECTABLE: CSSProperties = { userSelect: 'none', WebkitUserSelect: 'none' };
const NUMBER: CSSProperties = { ...NOT_SELECTABLE, opacity: 0.75 };

const styles = StyleSheet.create({
  preview: { overflow: 'hidden', padding: PADDING },
  list: { flex: 1, overflowX: 'auto' },
  lines: { minWidth: 'max-content', padding: PADDING },
});
