/*
 * Draws a tinted disc with a thin outline and clips its children to the same circle. They are
 * painted last, so they cover the inner half of the outline.
 */
import { type ReactNode, useId } from 'react';
import type { Theme } from '@/constants/preferences';

interface Props {
  cx: number;
  cy: number;
  r: number;
  theme: Theme;
  /** Is cut off at the disc's edge. */
  children: ReactNode;
}

export function FramedDisc({ cx, cy, r, theme, children }: Props) {
  // Each instance needs its own ID, or two discs in one document could use each other's clip path.
  const id = useId();
  const disc = { cx, cy, r };
  return (
    <>
      <circle {...disc} fill={theme.centerChannelBg} />
      <circle
        {...disc}
        fill={theme.centerChannelColor}
        fillOpacity={0.16}
        stroke={theme.centerChannelColor}
        strokeOpacity={0.16}
      />
      <clipPath id={id}>
        <circle {...disc} />
      </clipPath>
      <g clipPath={`url(#${id})`}>{children}</g>
    </>
  );
}
