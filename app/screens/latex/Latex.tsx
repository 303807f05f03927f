/*
 * Splits a block of LaTeX into lines and shows each as a formula in a scrolling list. Each line
 * has its own error boundary, so one that throws is replaced by a message while the others stay.
 */
import { useMemo } from 'react';
import { useIntl } from 'react-intl';
import { FlatList, StyleSheet } from 'react-native';
import { ContentScreen } from '@/components/markdown/ContentScreen';
import { ErrorBoundary } from '@/components/markdown/ErrorBoundary';
import { FormulaError, LATEX_ERROR } from '@/components/markdown/latex/FormulaError';
import { FormulaLine } from '@/components/markdown/latex/FormulaLine';
import { splitLatexCodeInLines } from '@/utils/markdown/latex';

/** More lines than any screen shows at once. */
const FIRST_LINES = 40;

/** All lines of a block of formulas. */
export function Latex({ componentId, content }: { componentId: string; content: string }) {
  const failure = useIntl().formatMessage(LATEX_ERROR);
  // Splitting again is needed only when the content changes, not at each render.
  const lines = useMemo(() => splitLatexCodeInLines(content), [content]);
  return (
    <ContentScreen componentId={componentId}>
      <FlatList
        data={lines}
        renderItem={({ item }) => (
          <ErrorBoundary fallback={<FormulaError text={failure} />}>
            <FormulaLine math={item} />
          </ErrorBoundary>
        )}
        initialNumToRender={FIRST_LINES}
        style={styles.list}
        contentContainerStyle={styles.lines}
      />
    </ContentScreen>
  );
}

/**
 * `max-content` makes the rows as wide as the longest formula, and the list then scrolls sideways
 * instead of squeezing it.
 */
const styles = StyleSheet.create({
  list: { flex: 1, overflowX: 'auto' },
  lines: { minWidth: 'max-content', padding: 10 },
});
