import { FormulaError } from './FormulaError';
import { MathView } from './MathView';

/** One line of a block of formulas. */
export const FormulaLine = ({ math }: { math: string }) => <MathView math={math} renderError={renderError} />;

const renderError = ({ error }: { error: Error }) => <FormulaError text={`Render error: ${error.message}`} />;
