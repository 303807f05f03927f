import { memo } from 'react';
import { type StyleProp, StyleSheet, type TextStyle } from 'react-native';
import { ErrorBoundary } from '@/components/markdown/ErrorBoundary';
import { useOnDemand } from '@/hooks/use_on_demand';
import { useTheme } from '@/theme/theme_context';
import { OnDemand } from '@/utils/async/on_demand';
import { CodeHighlightRenderer, type CodeRow } from './CodeHighlightRenderer';
import { getCodeStyles } from './code_styles';
import type { Highlighted } from './Highlighted';

/** Code with longer lines isn't coloured, because that could take very long. */
const MAX_LINE_LENGTH = 300;

interface Props {
  code: string;
  /** The highlighter's name of the language, or "". */
  language: string;
  /** Only the font family and size are used. */
  textStyle?: StyleProp<TextStyle>;
  selectable?: boolean;
  /** Whether the code fills its parent and scrolls. */
  scrolls?: boolean;
}

/** Draws numbered lines of code. The colours are added when the language is loaded. */
export const Highlighter = memo(function Highlighter({ code, language, textStyle, selectable, scrolls }: Props) {
  const theme = useTheme();
  const lines = code.split('\n');
  const isPlain = !code || !language || language === 'text' || lines.some((line) => line.length > MAX_LINE_LENGTH);
  const Colored = useOnDemand(isPlain ? undefined : highlighterFor(language));

  const stylesheet = getCodeStyles(theme);
  const { color = theme.centerChannelColor, background = theme.centerChannelBg } = stylesheet.hljs ?? {};
  const { fontFamily = 'monospace', fontSize } = StyleSheet.flatten(textStyle) ?? {};
  const draw = (rows: CodeRow[]) => (
    <CodeHighlightRenderer
      {...{ rows, fontFamily, selectable, scrolls }}
      fontSize={typeof fontSize === 'number' ? fontSize : undefined}
      defaultColor={color}
      background={String(background)}
    />
  );
  const plain = draw(lines.map((text) => (text ? [{ text }] : [])));
  if (!Colored) return plain;
  // For some code the highlighter fails: in CSS it loses the line break after an open "[", and deeply nested code
  // overflows its stack. Then the plain lines are drawn.
  const drawIfWhole = (rows: CodeRow[]) => (lines.every((line, at) => line === textOf(rows[at])) ? draw(rows) : plain);
  return (
    <ErrorBoundary key={code} fallback={plain}>
      <Colored code={code} language={language} stylesheet={stylesheet} draw={drawIfWhole} />
    </ErrorBoundary>
  );
});

const textOf = (row: CodeRow = []) => row.map(({ text }) => text).join('');

const highlighters = new Map<string, OnDemand<typeof Highlighted>>();

function highlighterFor(language: string) {
  const highlighter =
    highlighters.get(language) ??
    new OnDemand(`The highlighter for ${language}`, async () => {
      const { Highlighted, loadLanguage } = await import('./Highlighted');
      await loadLanguage(language);
      return Highlighted;
    });
  highlighters.set(language, highlighter);
  return highlighter;
}
