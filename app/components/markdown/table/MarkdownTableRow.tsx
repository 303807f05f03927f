/*
 * Draws one row of a table, with its separators shared out so that none is drawn twice: a later
 * row has the line above it, and a later cell the line before it.
 */
import { Text, View } from 'react-native';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';
import type { TableCell, TableContent } from './table_content';

/**
 * The value of `direction` is also the name of a style below, so a further value needs a style of
 * that name.
 */
interface Props extends Pick<TableContent, 'direction'> {
  cells: readonly TableCell[];
  isFirstRow: boolean;
}

/** Draws cells of equal width. The first row is the header. The outer lines belong to the table. */
export function MarkdownTableRow({ cells, direction = 'ltr', isFirstRow }: Props) {
  const styles = getStyles(useTheme());
  return (
    <View role="row" style={[styles.row, isFirstRow ? styles.header : styles.laterRow]}>
      {cells.map(({ align, content }, column) => (
        <Text
          // biome-ignore lint/suspicious/noArrayIndexKey: cells have no ids.
          key={column}
          role={isFirstRow ? 'columnheader' : 'cell'}
          style={[
            styles.cell,
            column > 0 && styles[direction],
            (align === 'center' || align === 'right') && styles[align],
          ]}
        >
          {content}
        </Text>
      ))}
    </View>
  );
}

/**
 * With "rtl" the first column stands at the right, so a later cell has its line at its right edge.
 * Nothing here reverses the cells themselves.
 */
const getStyles = makeStyleSheetFromTheme((theme) => {
  const borderColor = changeOpacity(theme.centerChannelColor, 0.2);
  return {
    row: { flexDirection: 'row' },
    header: { backgroundColor: changeOpacity(theme.centerChannelColor, 0.1) },
    laterRow: { borderColor, borderTopWidth: 1 },
    cell: { flex: 1, overflow: 'hidden', padding: 8 },
    // The line before a later cell.
    ltr: { borderColor, borderLeftWidth: 1 },
    rtl: { borderColor, borderRightWidth: 1 },
    center: { textAlign: 'center' },
    right: { textAlign: 'right' },
  };
});
