import { useIntl } from 'react-intl';
import { ErrorBoundary } from '@/components/markdown/ErrorBoundary';
import { FormulaError, LATEX_ERROR } from './FormulaError';
import { MathView } from './MathView';

/** Draws a formula within a text. If it is too wide it is wrapped, or scrolls where that isn't possible. */
export function LatexInline({ content, maxMathWidth }: { content: string; maxMathWidth?: string }) {
  const failure = useIntl().formatMessage(LATEX_ERROR);
  return (
    <ErrorBoundary key={content} fallback={<FormulaError text={failure} />}>
      <MathView
        inline
        math={content}
        maxWidth={maxMathWidth}
        renderError={({ error }) => <FormulaError text={`${failure}: ${error.message}`} />}
      />
    </ErrorBoundary>
  );
}
