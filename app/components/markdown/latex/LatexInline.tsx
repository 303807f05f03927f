import { useIntl } from 'react-intl';
import { ErrorBoundary } from '@/components/markdown/ErrorBoundary';
import { FormulaError, LATEX_ERROR } from './FormulaError';
import { MathView } from './MathView';

/** A formula within a text. One that is too wide breaks where it can, and scrolls where it can't. */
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
