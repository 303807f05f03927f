import { useIntl } from 'react-intl';
import { t } from '@/i18n/messages';
import { FormulaError } from './FormulaError';
import { MathView } from './MathView';

const FAILURE = { id: t('markdown.latex.line_error'), defaultMessage: 'Render error: {reason}' };

export const FormulaLine = ({ math }: { math: string }) => <MathView math={math} renderError={renderError} />;

const renderError = ({ error }: { error: Error }) => <LineError reason={error.message} />;

const LineError = ({ reason }: { reason: string }) => (
  <FormulaError text={useIntl().formatMessage(FAILURE, { reason })} />
);
