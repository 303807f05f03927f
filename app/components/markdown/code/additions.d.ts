import type { CSSProperties } from 'react';

/** Declares an export of the highlighter for which its types have no declaration. */
declare module 'react-syntax-highlighter/dist/esm/create-element' {
  export function createStyleObject(
    classNames: string[],
    elementStyle: CSSProperties,
    stylesheet: Record<string, CSSProperties>,
  ): CSSProperties;
}
