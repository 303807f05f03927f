import { FlatList } from 'react-native';
import { ContentScreen } from '@/components/markdown/ContentScreen';
import { type MarkdownScope, MarkdownScopeContext } from '@/components/markdown/markdown_scope';
import { MarkdownTableRow } from '@/components/markdown/table/MarkdownTableRow';
import type { TableContent } from '@/components/markdown/table/table_content';
import { getFullLayout } from '@/components/markdown/table/table_layout';
import { useIsTablet, useWindowDimensions } from '@/hooks/device';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

/** So many are built in one go, or one row where that has more. */
const CELLS_AT_ONCE = 500;
const MARGIN = 8;

interface Props {
  componentId: string;
  table: TableContent;
  /** Of the text that the table stands in. */
  scope: MarkdownScope;
}

/** All of a table. It needs nothing of the post that opened it, which its list may have dropped. */
export function Table({ componentId, table: { numColumns, numRows, getCells }, scope }: Props) {
  const styles = getStyles(useTheme());
  const { renderAsFlex, width } = getFullLayout(numColumns, useWindowDimensions(), { isTablet: useIsTablet() });
  const rowsAtOnce = Math.ceil(CELLS_AT_ONCE / numColumns);
  return (
    <ContentScreen componentId={componentId}>
      <MarkdownScopeContext value={scope}>
        <FlatList
          role="table"
          data={Array.from({ length: numRows }, (_, row) => row)}
          renderItem={({ item: row }) => <MarkdownTableRow cells={getCells(row, numColumns)} isFirstRow={row === 0} />}
          initialNumToRender={rowsAtOnce}
          maxToRenderPerBatch={rowsAtOnce}
          style={styles.list}
          contentContainerStyle={[styles.frame, !renderAsFlex && { width }]}
        />
      </MarkdownScopeContext>
    </ContentScreen>
  );
}

const getStyles = makeStyleSheetFromTheme((theme) => ({
  list: { flex: 1, overflowX: 'auto', padding: MARGIN },
  frame: { borderColor: changeOpacity(theme.centerChannelColor, 0.2), borderWidth: 1 },
}));
