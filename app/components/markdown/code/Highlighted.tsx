import type { ReactNode } from 'react';
import type { createElementProps } from 'react-syntax-highlighter';
import { createStyleObject } from 'react-syntax-highlighter/dist/esm/create-element';
import SyntaxHighlighter from 'react-syntax-highlighter/dist/esm/light';
import { isRecord, secureGetFromRecord } from '@/utils/values';
import type { CodeRow } from './CodeHighlightRenderer';
import type { CodeStyles } from './code_styles';
import { GRAMMARS } from './grammars';

interface Props {
  code: string;
  /** Must have been loaded by `loadLanguage`: the highlighter would guess any other. */
  language: string;
  stylesheet: CodeStyles;
  draw: (rows: CodeRow[]) => ReactNode;
}

/** Splits code into coloured parts, and calls `draw` with them. */
export function Highlighted({ code, language, stylesheet, draw }: Props) {
  return (
    <SyntaxHighlighter
      language={language}
      PreTag={Bare}
      CodeTag={Bare}
      renderer={({ rows }) => draw(rows.map((row) => piecesOf(row, stylesheet)))}
    >
      {code}
    </SyntaxHighlighter>
  );
}

export async function loadLanguage(language: string) {
  const load = secureGetFromRecord(GRAMMARS, language);
  if (!load) throw new Error(`There is no grammar for ${language}`);
  const { default: define } = await load();
  SyntaxHighlighter.registerLanguage(language, (tools: unknown) => withoutGuessing(define(tools)));
}

/**
 * Removes the rules that guess the language of embedded code, which then has no colours. Such rules contain each other,
 * and each level takes three times as long: a text with twenty "<script>" would block the page forever.
 */
function withoutGuessing<Grammar>(grammar: Grammar) {
  const rules = new Set<unknown>([grammar]);
  for (const rule of rules) {
    if (isRecord(rule) && Array.isArray(rule.subLanguage)) delete rule.subLanguage;
    if (typeof rule === 'object' && rule) for (const inner of Object.values(rule)) rules.add(inner);
  }
  return grammar;
}

function piecesOf(node: createElementProps['node'], stylesheet: CodeStyles, around: string[] = []): CodeRow {
  const classNames = [...around, ...(node.properties?.className ?? [])];
  if (node.type !== 'text') return (node.children ?? []).flatMap((child) => piecesOf(child, stylesheet, classNames));
  const text = String(node.value).replace(/\n$/, '');
  return text ? [{ text, style: classNames.length ? createStyleObject(classNames, {}, stylesheet) : undefined }] : [];
}

const Bare = ({ children }: { children?: ReactNode }) => children;
