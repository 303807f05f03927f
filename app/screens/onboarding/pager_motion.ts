import type { CSSProperties } from 'react';

/** The place between the pages, 0 on the first. Who scrolls sets it; all that moves with the pages reads it. */
export const PAGE = '--page';

const LAST_SLIDE = 3;
const FORM_WIDTH = 520;

const page = `var(${PAGE}, 0)`;
/** From 1 to -1 while the slide comes in from the right and leaves to the left. */
const awayFrom = (slide: number) => `clamp(-1, ${slide} - ${page}, 1)`;
const distanceFrom = (slide: number) => `min(1, max(${slide} - ${page}, ${page} - ${slide}))`;
/** From 0 to 1 on the way to the last slide. */
const ending = `clamp(0, ${page} - ${LAST_SLIDE - 1}, 1)`;

/** Moves by so many windows on the way from one page to the next, beside the page's own way. */
export const drifts = (slide: number, windows: number): CSSProperties => ({
  opacity: `calc(1 - 0.8 * ${distanceFrom(slide)})`,
  transform: `translateX(calc(${awayFrom(slide)} * ${windows * 100}vw))`,
});

export const shinesOn = (slide: number, strength = 1): CSSProperties => ({
  opacity: `calc(${strength} - ${strength} * ${distanceFrom(slide)})`,
});

export const widensAtTheEnd: CSSProperties = {
  width: `calc(120px + ${ending} * (min(80vw, ${FORM_WIDTH}px) - 120px))`,
};

export const goesAtTheEnd: CSSProperties = { opacity: `calc(1 - ${ending})` };

/** One label gives way to the other: it is gone when the other begins to show. */
export const givesWay: CSSProperties = { opacity: `calc(1 - 2 * ${ending})` };
export const takesOver: CSSProperties = { opacity: `calc(2 * ${ending} - 1)` };
