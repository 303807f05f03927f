import { type Colour, png } from './png';

interface SeedFile {
  type: string;
  content: Buffer;
  thumbnail?: Buffer;
}

const text = (type: string, content: string): SeedFile => ({ type, content: Buffer.from(content) });

const made = new Map<string, SeedFile>();

/** Made when first posted, then kept: drawing takes a while. */
export function seedFile(name: string) {
  const file = made.get(name) ?? FILES[name]?.();
  if (!file) throw new Error(`There is no file ${name}`);
  made.set(name, file);
  return file;
}

const FILES: Record<string, () => SeedFile> = {
  'anchor.png': () => ({ type: 'image/png', content: png(96, 96, anchorAt) }),
  'boats.png': () => photo([120, 180, 220], [30, 90, 120], 0.2),
  'pier.png': () => photo([250, 220, 190], [90, 130, 150], 0.7),
  'rails.png': () => photo([190, 190, 195], [80, 80, 85], 0.5),
  'sunset.png': () => photo([250, 150, 90], [60, 40, 90], 0.5),
  'costs.csv': () => text('text/csv', 'item,price\ngasket,18.50\ncable,240.00\npaint,96.20\n'),
  'regatta.pdf': () => pdf(['Harbour regatta', '10:00 Dinghies', '12:30 Keelboats', '15:30 Prize-giving']),
  'wiring.md': () => text('text/markdown', '# Pier 2\n\n| Light | Fuse |\n|---|---|\n| 3 | F7 |\n| 4 | F8, 10 A |\n'),
};

/** Sky, sun, sea and a sail. */
function photo(sky: Colour, sea: Colour, sun: number): SeedFile {
  const colourAt = (x: number, y: number): Colour => {
    if (y < 0.85 && y > 0.35 && Math.abs(x - 0.7) < (y - 0.35) * 0.22) return [250, 248, 240];
    if (y > 0.6) return shade(sea, 1 + 0.12 * Math.sin(y * 90 + Math.sin(x * 14)));
    if ((x - sun) ** 2 * 2 + (y - 0.3) ** 2 < 0.006) return [255, 244, 200];
    return shade(sky, 0.7 + y * 0.5);
  };
  return { type: 'image/png', content: png(720, 480, colourAt), thumbnail: png(120, 80, colourAt) };
}

/** Ring, shank, stock and arms, white on blue. */
function anchorAt(x: number, y: number): Colour {
  const side = Math.abs(x - 0.5);
  const isOnCircle = (centre: number, radius: number) => Math.abs(Math.hypot(side, y - centre) - radius) < 0.035;
  const isStraight = (side < 0.035 && y > 0.3 && y < 0.8) || (side < 0.16 && Math.abs(y - 0.4) < 0.035);
  return isStraight || isOnCircle(0.22, 0.07) || (isOnCircle(0.52, 0.28) && y > 0.58) ? [255, 255, 255] : [28, 78, 128];
}

const shade = ([red, green, blue]: Colour, by: number): Colour => [
  bright(red * by),
  bright(green * by),
  bright(blue * by),
];

const bright = (value: number) => Math.min(255, Math.max(0, Math.round(value)));

/** One page with a few lines. */
function pdf(lines: string[]): SeedFile {
  const drawn = `BT /F1 20 Tf 60 760 Td 28 TL ${lines.map((line) => `(${line}) Tj T*`).join(' ')} ET`;
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Contents 4 0 R/Resources<</Font<</F1 5 0 R>>>>>>',
    `<</Length ${drawn.length}>>stream\n${drawn}\nendstream`,
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
  ];
  let body = '%PDF-1.4\n';
  const places = objects.map((object, at) => {
    const place = body.length;
    body += `${at + 1} 0 obj${object}endobj\n`;
    return `${String(place).padStart(10, '0')} 00000 n \n`;
  });
  const table = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}`;
  const end = `trailer<</Size ${objects.length + 1}/Root 1 0 R>>\nstartxref\n${body.length}\n%%EOF`;
  return text('application/pdf', body + table + end);
}
