import { zipSync } from 'fflate';
import evening from './media/evening.mp4?inline';
import swell from './media/swell.gif?inline';
import { type Colour, png } from './png';
import { bells } from './sound';

interface SeedFile {
  type: string;
  content: Buffer;
  thumbnail?: Buffer;
  miniPreview?: Buffer;
  isUnmeasured?: boolean;
}

const text = (type: string, content: string): SeedFile => ({ type, content: Buffer.from(content) });

const inlined = (type: string, address: string): SeedFile => ({
  type,
  content: Buffer.from(address.slice(address.indexOf(',') + 1), 'base64'),
});

const made = new Map<string, SeedFile>();

/** Makes a file when it is first needed, and keeps it: drawing takes a while. */
export function seedFile(name: string) {
  const file = made.get(name) ?? FILES[name]?.();
  if (!file) throw new Error(`There is no file ${name}`);
  made.set(name, file);
  return file;
}

const FILES: Record<string, () => SeedFile> = {
  'anchor.png': () => ({ type: 'image/png', content: png(96, 96, anchorAt) }),
  'boats.png': () => photo([120, 180, 220], [30, 90, 120], { sun: 0.2 }),
  'pier.png': () => photo([250, 220, 190], [90, 130, 150], { sun: 0.7 }),
  'rails.png': () => photo([190, 190, 195], [80, 80, 85], { sun: 0.5 }),
  'sunset.png': () => photo([250, 150, 90], [60, 40, 90], { sun: 0.5 }),
  'dawn.png': () => photo([240, 190, 210], [70, 110, 140], { sun: 0.3 }),
  'panorama.png': () => photo([150, 200, 235], [20, 100, 110], { sun: 0.15, width: 1200, height: 200 }),
  'mast.png': () => photo([110, 150, 230], [30, 70, 120], { sun: 0.25, width: 240, height: 720 }),
  'scan.png': () => ({ type: 'image/png', content: png(240, 240, anchorAt), isUnmeasured: true }),
  'swell.gif': () => inlined('image/gif', swell),
  'burgee.svg': () => text('image/svg+xml', BURGEE),
  'evening.mp4': () => inlined('video/mp4', evening),
  'evening.en.vtt': () => captions('The last boat comes in.', 'The sun goes down.'),
  'evening.de.vtt': () => captions('Das letzte Boot läuft ein.', 'Die Sonne geht unter.'),
  'bells.wav': () => ({ type: 'audio/wav', content: bells() }),
  'minutes.docx': () => wordDocument(['Minutes of the board', 'The north quay is painted in May.']),
  'tides.zip': () => ({ type: 'application/zip', content: zip({ 'tides.csv': 'high,low\n06:12,12:31\n' }) }),
  'costs.csv': () => text('text/csv', 'item,price\ngasket,18.50\ncable,240.00\npaint,96.20\n'),
  'regatta.pdf': () => pdf(['Harbour regatta', '10:00 Dinghies', '12:30 Keelboats', '15:30 Prize-giving']),
  'wiring.md': () => text('text/markdown', '# Pier 2\n\n| Light | Fuse |\n|---|---|\n| 3 | F7 |\n| 4 | F8, 10 A |\n'),
};

/** Sky, sun, sea and a sail. */
function photo(
  sky: Colour,
  sea: Colour,
  { sun, width = 720, height = 480 }: { sun: number; width?: number; height?: number },
): SeedFile {
  const colourAt = (x: number, y: number): Colour => {
    if (y < 0.85 && y > 0.35 && Math.abs(x - 0.7) < (y - 0.35) * 0.22) return [250, 248, 240];
    if (y > 0.6) return shade(sea, 1 + 0.12 * Math.sin(y * 90 + Math.sin(x * 14)));
    if ((x - sun) ** 2 * (width / height) ** 2 + (y - 0.3) ** 2 < 0.006) return [255, 244, 200];
    return shade(sky, 0.7 + y * 0.5);
  };
  const shrunk = (by: number) => png(Math.round(width / by), Math.round(height / by), colourAt);
  return { type: 'image/png', content: shrunk(1), thumbnail: shrunk(6), miniPreview: shrunk(40) };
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

const BURGEE = `<svg xmlns="http://www.w3.org/2000/svg" width="300" height="200" viewBox="0 0 300 200">
<rect width="300" height="200" fill="#dcecf7"/><path d="M40 30 270 100 40 170z" fill="#1c4e80"/>
<circle cx="105" cy="100" r="28" fill="#ffd166"/><rect x="32" y="16" width="8" height="184" fill="#6b4f3a"/></svg>`;

/** Two captions, each of which shows for four seconds. */
const captions = (first: string, second: string) =>
  text('text/vtt', `WEBVTT\n\n00:00.000 --> 00:04.000\n${first}\n\n00:04.000 --> 00:08.000\n${second}\n`);

function wordDocument(paragraphs: string[]): SeedFile {
  const schemas = 'http://schemas.openxmlformats.org';
  const type = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document';
  const body = paragraphs.map((words) => `<p><r><t>${words}</t></r></p>`).join('');
  const content = zip({
    '[Content_Types].xml': `<Types xmlns="${schemas}/package/2006/content-types">
      <Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>
      <Override PartName="/word/document.xml" ContentType="${type}.main+xml"/></Types>`,
    '_rels/.rels': `<Relationships xmlns="${schemas}/package/2006/relationships">
      <Relationship Id="main" Target="word/document.xml"
        Type="${schemas}/officeDocument/2006/relationships/officeDocument"/></Relationships>`,
    'word/document.xml': `<document xmlns="${schemas}/wordprocessingml/2006/main"><body>${body}</body></document>`,
  });
  return { type, content };
}

/** An archive of these texts, by their paths. The fixed date makes its bytes the same each time. */
function zip(texts: Record<string, string>) {
  const entries = Object.entries(texts).map(([path, text]) => [path, Buffer.from(text)]);
  return Buffer.from(zipSync(Object.fromEntries(entries), { mtime: new Date(1980, 0, 1) }));
}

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
