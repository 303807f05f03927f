import { FlatList } from 'react-native';
import { ContentScreen } from '@/components/markdown/ContentScreen';
import { type MarkdownScope, MarkdownScopeContext } from '@/components/markdown/markdown_scope';
import { MarkdownTableRow } from '@/components/markdown/table/MarkdownTableRow';
import type { TableContent } from '@/components/markdown/table/table_content';
import { getFullLayout } from '@/components/markdown/table/table_layout';
import { useIsTablet, useWindowDimensions } from '@/hooks/device';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

/** The number of cells that are drawn in one step. A longer row is drawn as a whole. */
const CELLS_AT_ONCE = 500;
const MARGIN = 8;

interface Props {
  componentId: string;
  table: TableContent;
  /** The scope of the text that contains the table. */
  scope: MarkdownScope;
}

/** Shows a whole table. It gets all data as properties, since the post's row may have been removed from its list. */
export function Table({ componentId, table: { direction, numColumns, numRows, getCells }, scope }: Props) {
  const styles = getStyles(useTheme());
  const { renderAsFlex, width } = getFullLayout(numColumns, useWindowDimensions(), { isTablet: useIsTablet() });
  const rowsAtOnce = Math.ceil(CELLS_AT_ONCE / numColumns);
  return (
    <ContentScreen componentId={componentId}>
      <MarkdownScopeContext value={scope}>
        <FlatList
          role="table"
          data={Array.from({ length: numRows }, (_, row) => row)}
          renderItem={({ item: row }) => (
            <MarkdownTableRow cells={getCells(row, numColumns)} direction={direction} isFirstRow={row === 0} />
          )}
          initialNumToRender={rowsAtOnce}
          maxToRenderPerBatch={rowsAtOnce}
          style={[styles.list, { direction }]}
          contentContainerStyle={[styles.frame, !renderAsFlex && { width: textSized(width) }]}
        />
      </MarkdownScopeContext>
    </ContentScreen>
  );
}

const getStyles = makeStyleSheetFromTheme((theme) => ({
  list: { flex: 1, overflowX: 'auto', padding: MARGIN },
  frame: { borderColor: changeOpacity(theme.centerChannelColor, 0.2), borderWidth: 1 },
}));
