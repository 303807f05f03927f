import { hasFewBrackets } from './style_sheet';

/** What stands between brackets, with up to five pairs of brackets in it. */
const INNER = Array.from({ length: 5 }).reduce<string>((inner) => String.raw`(?:[^()]|\(${inner}\))*`, '[^()]*');
const VARIABLES = /(?<![\w-])(--[\w-]+)\s*:((?:&#?\w+;|[^;}"])*)/g;
const USED_VARIABLE = new RegExp(String.raw`var\(\s*(--[\w-]+)\s*(?:,(${INNER}))?\)`, 'g');
const COLOURS = new RegExp(String.raw`\b((color|color-mix|hwb|(ok)?l(ab|ch))\(|(rgb|hsl)a?\(from\b)${INNER}\)`, 'g');
const LIGHT_OR_DARK = /light-dark\(((?:[^(),]|\([^()]*\))*),(?:[^()]|\([^()]*\))*\)/g;
const QUOTED_REFERENCES = /url\((&quot;|["'])(#[^"'&()]+)\1\)/g;
/** What an animation lets appear. Drawings stand still, so it shows from the beginning. */
const APPEARING = /opacity:\s*0\s*;(?=[^{}"]{0,100}animation[^{}"]{0,100}forwards)/g;
/** How much may be written in the place of variables, in characters. */
const MOST_WRITTEN = 2_000_000;
/** The longest of ordinary diagrams has 300 characters. The browser may need gigabytes for one of millions. */
const LONGEST_COLOUR = 1000;

/** Writes the styles of a drawing (SVG) as `Resvg` understands them: without variables, and with colours as numbers. */
export function plainStyles(drawing: string): string {
  const values = new Map<string, string>();
  for (const [, name = '', value = ''] of drawing.matchAll(VARIABLES)) if (!values.has(name)) values.set(name, value);
  let [text, before, written] = [drawing, '', 0];
  while (text !== before) {
    before = text;
    text = text.replace(USED_VARIABLE, (_, name, otherwise = '') => {
      const value = values.get(name) ?? otherwise;
      written += value.length;
      if (written > MOST_WRITTEN) throw new Error('The variables hold each other');
      return value;
    });
  }
  return text
    .replace(LIGHT_OR_DARK, '$1')
    .replace(COLOURS, plainColour)
    .replace(QUOTED_REFERENCES, 'url($2)')
    .replace(APPEARING, '')
    .replace(/image-rendering:\s*(pixelated|crisp-edges)/g, 'image-rendering:optimizeSpeed');
}

const colours = new Map<string, string>();
const canvas = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true });

/** The browser itself knows what a colour is made of. */
function plainColour(written: string) {
  const known = colours.get(written);
  if (known) return known;
  if (!canvas || written.length > LONGEST_COLOUR || !hasFewBrackets(written)) return 'black';
  canvas.fillStyle = 'black'; // if the other can't be read
  canvas.fillStyle = written;
  canvas.clearRect(0, 0, 1, 1);
  canvas.fillRect(0, 0, 1, 1);
  const [red, green, blue, alpha = 0] = canvas.getImageData(0, 0, 1, 1).data;
  const plain = `rgba(${red},${green},${blue},${alpha / 255})`;
  colours.set(written, plain);
  return plain;
}
