import { type CSSProperties, type ReactNode, useMemo } from 'react';
import { useOnDemand } from '@/hooks/use_on_demand';
import { useTheme } from '@/theme/theme_context';
import { textSized } from '@/theme/typography';
import { typesetter } from './typesetter';

interface Props {
  /** The source of the formula. */
  math: string;
  /** Whether the formula is part of a line of text and has its size. Otherwise it has its own line. */
  inline?: boolean;
  /** A CSS length. */
  maxWidth?: string;
  /** Draws something in place of a formula with an error. */
  renderError: (failure: { error: Error }) => ReactNode;
}

/** Draws a formula. Shows its source until the typesetter is loaded. */
export function MathView({ math, inline = false, maxWidth, renderError }: Props) {
  const color = useTheme().centerChannelColor;
  const typeset = useOnDemand(typesetter);
  const formula = useMemo(() => typeset?.(math, { displayMode: !inline }), [typeset, math, inline]);
  const attach = useMemo(
    () => (formula instanceof Element ? (box: HTMLElement | null) => box?.replaceChildren(formula) : undefined),
    [formula],
  );
  if (formula instanceof Error) return renderError({ error: formula });
  const style = { ...(inline ? IN_TEXT : LINE), color, ...(maxWidth && { maxWidth: `min(100%, ${maxWidth})` }) };
  return (
    <span dir="ltr" style={style} data-testid="formula">
      {attach ? <span key="typeset" ref={attach} style={FORMULA} /> : <span style={SOURCE}>{math}</span>}
    </span>
  );
}

/** Both styles cut off what overflows. Otherwise a formula could cover other people's messages. */
const IN_TEXT: CSSProperties = {
  boxSizing: 'border-box',
  display: 'inline-flex',
  maxHeight: '20em',
  maxWidth: '100%',
  overflow: 'auto hidden',
  padding: '0 1px',
  scrollbarWidth: 'none',
  whiteSpace: 'normal',
};
const LINE: CSSProperties = {
  alignItems: 'center',
  display: 'flex',
  fontSize: textSized(15),
  maxHeight: '200em',
  minHeight: textSized(30),
  overflow: 'hidden',
  padding: '3px 1px',
};
const FORMULA: CSSProperties = { flexGrow: 1 };
const SOURCE: CSSProperties = { fontFamily: 'serif', fontStyle: 'italic', opacity: 0.5, whiteSpace: 'nowrap' };
