import { useMemo } from 'react';
import { useIntl } from 'react-intl';
import { StyleSheet, View } from 'react-native';
import { CodeFrame, MoreLines } from '@/components/markdown/code/CodeFrame';
import { ErrorBoundary } from '@/components/markdown/ErrorBoundary';
import { Screens } from '@/constants';
import { goToScreen } from '@/navigation/navigation';
import { getHighlightLanguageName } from '@/utils/markdown/code_languages';
import { PREVIEW_LINES, splitLatexCodeInLines } from '@/utils/markdown/latex';
import { FormulaError, LATEX_ERROR } from './FormulaError';
import { FormulaLine } from './FormulaLine';

/** Draws the first lines of a block of formulas. */
export function LatexCodeBlock({ content }: { content: string }) {
  const { formatMessage } = useIntl();
  const lines = useMemo(() => splitLatexCodeInLines(content), [content]);
  return (
    <CodeFrame
      content={content}
      languageName={getHighlightLanguageName('latex')}
      openWhole={(title) => goToScreen(Screens.LATEX, title, { passProps: { content } })}
    >
      <ErrorBoundary key={content} fallback={<FormulaError text={formatMessage(LATEX_ERROR)} />}>
        <View style={styles.lines}>
          {lines.slice(0, PREVIEW_LINES).map((math, line) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: lines have no ids.
            <FormulaLine key={line} math={math} />
          ))}
        </View>
        <MoreLines count={lines.length - PREVIEW_LINES} />
      </ErrorBoundary>
    </CodeFrame>
  );
}

const styles = StyleSheet.create({ lines: { paddingHorizontal: 6, paddingVertical: 4 } });
