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
  /** One that `loadLanguage` has loaded: any other the highlighter would guess. */
  language: string;
  stylesheet: CodeStyles;
  draw: (rows: CodeRow[]) => ReactNode;
}

/** Cuts code into coloured pieces, and leaves the drawing to `draw`. */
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
 * Some rules try several languages on what they enclose, their own among them. That takes three times as long for each
 * level, so that twenty "<script>" would hold the page for good. What such a rule encloses stays plain.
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
