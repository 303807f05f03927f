/** What stands between brackets, with up to five pairs of brackets in it. */
const INNER = Array.from({ length: 5 }).reduce<string>((inner) => String.raw`(?:[^()]|\(${inner}\))*`, '[^()]*');
const VARIABLES = /(?<![\w-])(--[\w-]+)\s*:((?:&#?\w+;|[^;}"])*)/g;
const USED_VARIABLE = new RegExp(String.raw`var\(\s*(--[\w-]+)\s*(?:,(${INNER}))?\)`, 'g');
const COLOURS = new RegExp(String.raw`\b((color|color-mix|hwb|(ok)?l(ab|ch))\(|(rgb|hsl)a?\(from\b)${INNER}\)`, 'g');
const LIGHT_OR_DARK = /light-dark\(((?:[^(),]|\([^()]*\))*),(?:[^()]|\([^()]*\))*\)/g;
const QUOTED_REFERENCES = /url\((&quot;|["'])(#[^"'&()]+)\1\)/g;
/** What an animation lets appear. Drawings stand still, so it shows from the beginning. */
const APPEARING = /opacity:\s*0\s*;(?=[^{}"]{0,100}animation[^{}"]{0,100}forwards)/g;
/** `font: italic bold 12px/1.5 serif`. What stands behind the size is the family. */
const SHORT_FONT = /(?<![\w-])font:\s*([a-z\d\s-]{0,40}?)([\d.]+(?:px|pt|r?em|%))(?:\s*\/\s*([\w.%]+))?\s/g;
/** `Resvg` knows a single font by such a name. */
const SANS_SERIF = /\b(sans-serif|system-ui|Arial|Helvetica)\b(?<=font[^<>]{0,300})/g;
const MONOSPACE = /\b(monospace|Courier)\b(?<=font[^<>]{0,300})/g;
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
    .replace(/image-rendering:\s*(pixelated|crisp-edges)/g, 'image-rendering:optimizeSpeed') // else a heat map of few points is a blur
    .replace(/\srequiredFeatures="[^"]*"/g, '') // else it would leave out what has them
    .replace(SHORT_FONT, (_, ...[look, size, height = 'normal']) => {
      const [weight = 'normal'] = /bold|\d00/.exec(look) ?? [];
      const [slope = 'normal'] = /italic|oblique/.exec(look) ?? [];
      return `font-weight:${weight};font-style:${slope};font-size:${size};line-height:${height};font-family:`;
    })
    .replace(SANS_SERIF, 'Arimo')
    .replace(MONOSPACE, 'DejaVu Sans Mono')
    .replace(/(font-size:\s*)([\d.]+)rem/g, (_, name, size) => `${name}${16 * size}px`);
}

const colours = new Map<string, string>();
const canvas = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true });

/** Within each bracket, the browser may need twice as long as before it, and thousands crash it. */
const hasFewBrackets = (value: string) => value.split('(').length <= 16;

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
