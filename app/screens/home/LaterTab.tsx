import { useIntl } from 'react-intl';
import { ComingSoon } from '@/components/ComingSoon';
import type { LaterTabTexts } from './later_tabs';

export function LaterTab({ title, text, glyph }: LaterTabTexts) {
  return <ComingSoon title={useIntl().formatMessage(title)} text={text} glyph={glyph} />;
}
