import type { CSSProperties } from 'react';

/** What the highlighter has beyond the names that its types know. */
declare module 'react-syntax-highlighter/dist/esm/create-element' {
  export function createStyleObject(
    classNames: string[],
    elementStyle: CSSProperties,
    stylesheet: Record<string, CSSProperties>,
  ): CSSProperties;
}
