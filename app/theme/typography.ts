import 'virtual:fonts.css';

const SIZES = {
  1200: { fontSize: 66, lineHeight: 48, letterSpacing: -0.02 },
  1000: { fontSize: 40, lineHeight: 48, letterSpacing: -0.02 },
  900: { fontSize: 36, lineHeight: 44, letterSpacing: -0.02 },
  800: { fontSize: 32, lineHeight: 40, letterSpacing: -0.01 },
  700: { fontSize: 28, lineHeight: 36 },
  600: { fontSize: 25, lineHeight: 30 },
  500: { fontSize: 22, lineHeight: 28 },
  400: { fontSize: 20, lineHeight: 28 },
  300: { fontSize: 18, lineHeight: 24 },
  200: { fontSize: 16, lineHeight: 24 },
  100: { fontSize: 14, lineHeight: 20 },
  75: { fontSize: 12, lineHeight: 16 },
  50: { fontSize: 11, lineHeight: 16 },
  25: { fontSize: 10, lineHeight: 16 },
} as const;

const WEIGHTS = { SemiBold: '600', Regular: '400', Light: '300' } as const;

type TextSize = keyof typeof SIZES;
type TextWeight = keyof typeof WEIGHTS;

/** The style of a text. Headings are semibold and all else is regular unless `weight` says otherwise. */
export const typography = (
  type: 'Heading' | 'Body',
  size: TextSize,
  weight: TextWeight = type === 'Heading' ? 'SemiBold' : 'Regular',
) => ({
  fontFamily: familiesOf(weight, { isTitle: type === 'Heading' && size > 100 }),
  ...SIZES[size],
  fontWeight: WEIGHTS[weight],
});

/** The style of the largest titles. They grow with the chosen text size while their words fit a phone's width. */
export const largeTitle = { ...typography('Heading', 1000), fontSize: 'min(2.5rem, 12vw)', lineHeight: '1.2em' };

/** A height or width that is `points` at the usual text size, and grows with it. */
export const textSized = (points: number) => `${points / 16}rem`;

/** Stops a text from growing with the text size, if its box doesn't grow either, such as a count in a circle. */
export const fixedSize = (style: ReturnType<typeof typography>) => ({
  ...style,
  fontSize: `${style.fontSize}px`,
  lineHeight: `${style.lineHeight}px`,
});

/** Lists the fonts in which the browser looks for a letter. The page's language chooses the first one of headings. */
function familiesOf(weight: TextWeight, { isTitle }: { isTitle: boolean }): string {
  const suffix = weight === 'Regular' ? '' : `-${weight}`;
  return `${isTitle ? 'var(--heading-font), ' : ''}OpenSans${suffix}, System`;
}
