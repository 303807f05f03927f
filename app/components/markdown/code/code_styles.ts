import type { CSSProperties } from 'react';
import githubGist from 'react-syntax-highlighter/dist/esm/styles/hljs/github-gist';
import monokai from 'react-syntax-highlighter/dist/esm/styles/hljs/monokai';
import solarizedDark from 'react-syntax-highlighter/dist/esm/styles/hljs/solarized-dark';
import solarizedLight from 'react-syntax-highlighter/dist/esm/styles/hljs/solarized-light';
import type { Theme } from '@/constants/preferences';
import { secureGetFromRecord } from '@/utils/values';

/** The styles by the highlighter's class names. "hljs" applies to all code. */
export type CodeStyles = Record<string, CSSProperties>;

const BY_NAME = { monokai, 'solarized-dark': solarizedDark, 'solarized-light': solarizedLight };

export const getCodeStyles = ({ codeTheme }: Theme): CodeStyles =>
  secureGetFromRecord(BY_NAME, codeTheme) ?? githubGist;
