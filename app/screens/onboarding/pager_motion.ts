import type { CSSProperties } from 'react';
import { textSized } from '@/theme/typography';

/** A CSS variable with the position of the pager: 0 on the first page, 0.5 between the first and the second. */
export const PAGE = '--page';

const LAST_SLIDE = 3;
const FORM_WIDTH = 520;

const page = `var(${PAGE}, 0)`;
/** From 1 to -1 while the slide enters from the right and leaves to the left. */
const awayFrom = (slide: number) => `clamp(-1, ${slide} - ${page}, 1)`;
const distanceFrom = (slide: number) => `min(1, max(${slide} - ${page}, ${page} - ${slide}))`;
/** From 0 to 1 while the last slide enters. */
const ending = `clamp(0, ${page} - ${LAST_SLIDE - 1}, 1)`;

/** Moves and fades a part of a slide while the slide enters and leaves. `windows` is the additional distance. */
export const drifts = (slide: number, windows: number): CSSProperties => ({
  opacity: `calc(1 - 0.8 * ${distanceFrom(slide)})`,
  transform: `translateX(calc(${awayFrom(slide)} * ${windows * 100}vw))`,
});

export const shinesOn = (slide: number, strength = 1): CSSProperties => ({
  opacity: `calc(${strength} - ${strength} * ${distanceFrom(slide)})`,
});

export const WIDEST_BUTTON = `min(80vw, ${FORM_WIDTH}px)`;
const usualButton = `min(80vw, ${textSized(120)})`;

export const widensAtTheEnd: CSSProperties = {
  width: `calc(${usualButton} + ${ending} * (${WIDEST_BUTTON} - ${usualButton}))`,
};

export const goesAtTheEnd: CSSProperties = { opacity: `calc(1 - ${ending})` };

/** One label fades out before the other fades in. */
export const givesWay: CSSProperties = { opacity: `calc(1 - 2 * ${ending})` };
export const takesOver: CSSProperties = { opacity: `calc(2 * ${ending} - 1)` };
