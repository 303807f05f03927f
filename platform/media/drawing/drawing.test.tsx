import { initWasm, Resvg } from '@resvg/resvg-wasm';
import resvgAddress from '@resvg/resvg-wasm/index_bg.wasm?url';
import { expect, test, vi } from 'vitest';
import { draw, drawAddress } from './draw';

const SVG = 'xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink"';
const HTML = 'xmlns="http://www.w3.org/1999/xhtml"';
const drawing = (content: string, size = 'width="90" height="60"') => `<svg ${SVG} ${size}>${content}</svg>`;
const drawText = (text: string) => draw(new TextEncoder().encode(text).buffer);
const inAddress = (content: string) => `data:image/svg+xml;base64,${btoa(drawing(content))}`;

/** Drawings as common tools write them. */
const ORDINARY = {
  'with entities, a style sheet and a switch': `<?xml version="1.0" encoding="utf-8"?>
    <!DOCTYPE svg PUBLIC "-//W3C//DTD SVG 1.1//EN" "http://www.w3.org/Graphics/SVG/1.1/DTD/svg11.dtd" [
      <!ENTITY ns_svg "http://www.w3.org/2000/svg"> <!ENTITY ns_xlink "http://www.w3.org/1999/xlink"> ]>
    <svg id="Layer_1" xmlns="&ns_svg;" xmlns:xlink="&ns_xlink;" width="90" height="60" xml:space="preserve">
      <style type="text/css"> .st0{fill:url(#SVGID_1_);} .st1{clip-path:url(#SVGID_2_);fill:#E2001A;} </style>
      <linearGradient id="SVGID_1_"><stop offset="0" style="stop-color:#0AF"/><stop offset="1" stop-color="#FA0"/></linearGradient>
      <rect class="st0" width="90" height="60"/>
      <defs><circle id="SVGID_3_" cx="45" cy="30" r="20"/></defs>
      <clipPath id="SVGID_2_"><use xlink:href="#SVGID_3_" style="overflow:visible;"/></clipPath>
      <switch><foreignObject requiredExtensions="&ns_svg;"/><g><rect x="20" class="st1" width="50" height="30"/></g></switch></svg>`,
  'with masks, a shadow and a photo as pattern': drawing(`<defs>
      <filter id="filter0_d" x="0" y="0" width="90" height="60" filterUnits="userSpaceOnUse"><feFlood flood-opacity="0"/>
        <feOffset dy="4"/><feGaussianBlur stdDeviation="2"/><feBlend in="SourceGraphic"/></filter>
      <pattern id="pattern0" width="1" height="1" patternContentUnits="objectBoundingBox"><use xlink:href="#image0" transform="scale(0.1)"/></pattern>
      <image id="image0" width="10" height="10" xlink:href="data:image/gif;base64,R0lGODlhAQABAIAAAP8AAAAAACwAAAAAAQABAAACAkQBADs="/></defs>
    <mask id="mask0" style="mask-type:alpha"><path d="M9 9h70v40H9z" fill="white"/></mask>
    <g mask="url(#mask0)"><rect width="60" height="40" fill="url('#pattern0')"/></g>
    <g filter="url(#filter0_d)"><circle cx="60" cy="30" r="12" fill="#0C6"/></g>`),
  'of a chart': drawing(
    `<style><![CDATA[ text{font:bold 12px sans-serif} .axis > text{text-anchor:end;fill:#c00} @media print{text{fill:#fff}} ]]></style>
    <g class="axis" transform="translate(60,20) rotate(10)"><text x="20">Tide</text></g>
    <g opacity=".5"><text x="50%" y="1em" dy="2em" text-anchor="middle">9 <tspan fill="#06c" dx="5" dy="-5">Bft</tspan></text></g>
    <text y="80" x="5 20 35" style="font-size:150%;font-style:italic">abc</text><text display="none" y="40">XXXXXX</text>`,
    'viewBox="0 0 90 90" width="90" height="60"',
  ),
  'of a flow chart, with variables':
    drawing(`<g style="--_bg:#fff;--_pi:var(--theme-pie,color-mix(in srgb,var(--_bg) 50%,#e879f9))">
      <rect width="90" height="60" rx="5" fill="var(--_pi)"/><rect x="9" y="9" width="30" height="20" style="fill:light-dark(#00c, #fff)"/></g>
    <g transform="translate(10,30)"><foreignObject width="70" height="24"><div ${HTML} style="text-align:center;line-height:1.5;color:#060">
      <span style="font:16px sans-serif">Pier <b>3</b></span></div></foreignObject></g>`),
  'with a label and a picture that stands for it': drawing(`<switch>
      <foreignObject width="100%" height="100%"><div ${HTML} style="display:flex;width:60px;height:1px;padding-top:30px;font-size:12px">Pier</div></foreignObject>
      <text y="34" font-size="12px">Pier</text></switch>`),
  'with a label of two lines, and a text that is cut short': drawing(`<switch>
      <foreignObject width="100%" height="100%"><div ${HTML} style="display:flex;justify-content:center;width:90px;height:1px;padding-top:30px;margin-left:0px;align-items:center">
        <div style="font:900 24px/1.2 sans-serif;text-align:center"><div style="text-align:inherit">Long</div><b>Pier</b></div></div></foreignObject>
      <text y="34" font-size="12px">Lo...</text></switch>`),
  'of a chart, with sizes in all units': drawing(
    `<style>.title{font:900 24px sans-serif;fill:url(#a)} .axis{font-size:1.5rem;font-family:Arial;fill:#aaa}</style><linearGradient id="a" href="#b"/>
      <linearGradient id="b"><stop stop-color="#fa8"/><stop offset="1" stop-color="#8af"/></linearGradient>
      <rect width="90" height="60" fill="#fff"/><text class="title" y="20">WWWW</text><svg y="20" width="90" height="40"><text class="axis" font-weight="900" x="50%" y="50%" text-anchor="middle">WWW</text></svg>`,
  ),
  'that one can see through': drawing('<rect width="90" height="60" fill="#fa8" opacity=".5"/>'),
  'whose texts run along a curve, and behind a shape': drawing(`<rect width="90" height="60" fill="#fff"/>
    <g font-size="24" font-weight="900" font-family="Arial"><path id="a" d="M0 45L90 20" fill="none"/>
      <text fill="#888"><textPath href="#a">Pier →</textPath></text></g><rect x="50" width="40" height="60" fill="#f88"/>`),
  'that is written from right to left': drawing(`<rect width="90" height="60" fill="#fff"/>
    <g font-size="24" font-family="Arial" direction="rtl" fill="#888"><text x="90" y="25">שלום</text>
      <text x="45" y="55" text-anchor="middle">שלום<tspan fill="#f88">שלום</tspan></text></g>`),
  'in several languages':
    drawing(`<g font-size="30" font-weight="900"><switch><text y="30" systemLanguage="xx">WWW</text><text y="30">.</text></switch></g>
      <rect y="40" width="90" height="20" fill="teal"/>`),
};

test.each(Object.entries(ORDINARY))('a drawing %s looks as before', async (_, text) => {
  const [before, after] = [await colorsOf(text), await colorsOf((await drawText(text)) ?? '')];
  const differences = before.map((color, at) => Math.abs(color - (after[at] ?? 0)));
  expect(differences.reduce((sum, difference) => sum + difference) / before.length).toBeLessThan(7);
});

/** Parts, each of which shows the one before ten times. */
const uses = Array.from({ length: 8 }, (_, at) => `<g id="p${at + 1}">${`<use href="#p${at}"/>`.repeat(10)}</g>`);

test('a drawing that would block the page for minutes is given up, and the page stays free meanwhile', async () => {
  let longest = 0;
  let last = performance.now();
  const timer = setInterval(() => {
    longest = Math.max(longest, performance.now() - last);
    last = performance.now();
  });
  const heavy = [
    drawing(`<path id="p0" d="M0 0h9v9z"/>${uses.join('')}`),
    drawing(
      `<filter id="f"><feGaussianBlur stdDeviation="9"/></filter>${'<rect width="90" height="60" filter="url(#f)"/>'.repeat(9000)}`,
    ),
    drawing(
      `${'<g opacity=".9">'.repeat(900)}<rect width="90" height="60"/>${'</g>'.repeat(900)}`,
      'viewBox="0 0 90 60" width="2000" height="2000"',
    ),
    drawing(`<g style="--a:var(--b)var(--b);--b:var(--a)var(--a);fill:var(--a)"/>`),
  ];
  expect(await Promise.all(heavy.map(drawText))).toEqual(heavy.map(() => undefined));
  clearInterval(timer);
  expect(longest).toBeLessThan(1000);
  const start = performance.now();
  await Promise.all(heavy.map(drawText)); // as when one scrolls back to them
  expect(performance.now() - start).toBeLessThan(1000);
  expect(await drawText(ORDINARY['of a chart'])).toContain('<image');
});

test('who comes back to a drawing that still waits gets it next', async () => {
  let drawn = 0;
  const ask = (width: number) => drawText(drawing(`<path d="M0 0h${width}v9z"/>`)).then(() => ++drawn);
  const widths = Array.from({ length: 12 }, (_, at) => at + 1);
  const all = widths.map(ask);
  await all[0];
  expect(await ask(4)).toBeLessThan(8);
  await Promise.all(all);
});

test('a font that takes long holds up only the drawings that need it', async () => {
  const { fetch } = window;
  let arrive = () => {};
  const isThere = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  const slowLine = vi.spyOn(window, 'fetch').mockImplementation(async (...request) => {
    if (String(request[0]).includes('Hans')) await isThere;
    return fetch(...request);
  });
  const late = ['涨潮', '退潮', '平潮'].map((text) => drawText(drawing(`<text y="30">${text}</text>`)));
  expect(await drawText(drawing('<text y="30">Low water</text>'))).toContain('<image');
  expect(slowLine.mock.calls.flat()).toContainEqual(expect.stringContaining('Hans'));
  arrive();
  for (const drawn of await Promise.all(late)) expect(drawn).toContain('<image');
  slowLine.mockRestore();
});

test.each([
  ['Chinese and Japanese', '涨潮 → 満ち潮', 75],
  ['Korean', '밀물 조수', 47],
  ['Thai', 'น้ำขึ้นน้ำลง', 50],
  ['Hindi', 'भाटा स्थिति', 47],
  ['Persian, with an emoji', 'مد و جزر 👋', 60],
  ['emojis that are made of several', '👍🏽 🇩🇪 ❤️', 49],
])('a text in %s shows whole', async (_, text, width) => {
  const { left, right } = await inkOf(drawing(`<text y="30" font-size="12">${text}</text>`));
  expect(right - left).toBeCloseTo(width, -0.5);
});

test.each([
  ['Chinese', '港口的水位每天变化两次。'],
  ['Thai', 'ระดับน้ำในท่าเรือเปลี่ยนวันละสองครั้ง'],
])('a label in %s takes several lines where it is narrow', async (_, text) => {
  const label = `<foreignObject x="10" width="60" height="60"><p ${HTML} style="font-size:10px">${text}</p></foreignObject>`;
  const { left, right } = await inkOf(drawing(label));
  expect(left).toBeGreaterThan(9);
  expect(right).toBeLessThan(72);
});

test('what an animation lets appear shows from the beginning', async () => {
  const appearing = drawing('<style>.a{opacity:0;animation:show 1s forwards}</style><path class="a" d="M0 0h90v60z"/>');
  expect(await drawText(appearing)).toBe(await drawText(drawing('<path d="M0 0h90v60z"/>')));
});

test.each([
  ['that shows nothing', '<g/>'],
  ['with letters that no font of the app has', '<text y="30">Pier வணக்கம்</text>'],
  ['with a text that resvg would lose', '<text y="30">سلام 👋</text>'],
  ['with signs that resvg would lose', '<text y="30">Office 港 🚀</text>'],
  ['with a form in a label', `<foreignObject><input ${HTML}/></foreignObject><text y="30">Pier</text>`],
  ['with too many parts', `<foreignObject>${'<p/>'.repeat(40_000)}</foreignObject><text y="30">Pier</text>`],
])('a drawing %s would miss something, and isn’t shown', async (_, content) => {
  expect(await drawText(drawing(content))).toBeUndefined();
});

/** Variables, each of which holds the one before ten times. */
const tenfold = Array.from(
  { length: 5 },
  (_, at) => `--a${at}:${(at ? `var(--a${at - 1})` : ',l,l,l,l').repeat(10)}`,
).join(';');

test.each([
  ['thousands of colours in each other', `fill="${'rgb(from '.repeat(20_000)}red${' r g b)'.repeat(20_000)}"`],
  ['a broken mixture of mixtures', `fill="${'color-mix('.repeat(30)}"`],
  ['a font with conditions in conditions', `font-family="${'(if(style('.repeat(30)}"`],
  ['colours that comments seem to close', `fill="lab(from ${'rgb(from /*)*/'.repeat(20_000)})"`],
  [
    'a colour that variables make endless',
    `style="${tenfold};fill:${'color-mix('.repeat(4)}lab(from red max(l var(--a4)) a b)${' x)'.repeat(4)}"`,
  ],
  ['a font that comments seem to close', `font-style="${'(/*)*/if(/*)*/style(/*)*/'.repeat(11)}"`],
])('a text with %s shows all the same, since the browser never reads that', async (_, look) => {
  expect(await drawText(drawing(`<text y="30" ${look}>Pier</text>`))).toContain('<image');
});

test('resvg gives up by itself, since Safari never ends it with its worker', async () => {
  await initWasm(fetch(resvgAddress));
  const blur = '<filter id="f"><feGaussianBlur stdDeviation="9"/></filter>';
  const shapes = '<rect width="900" height="600" filter="url(#f)"/>'.repeat(9000);
  const resvg = new Resvg(drawing(blur + shapes, 'width="900" height="600"'), { font: { fontBuffers: [] } });
  expect(() => resvg.render()).toThrow();
});

test.each([
  [
    'whose names have a prefix',
    drawing('<path d="M0 0h90v60z"/>'),
    '<ns0:svg xmlns:ns0="http://www.w3.org/2000/svg" width="90" height="60"><ns0:path d="M0 0h90v60z"/></ns0:svg>',
  ],
  [
    'that doesn’t tell its size',
    drawing('<rect width="900" height="900"/>', 'width="900" height="900"'),
    drawing('<rect width="900" height="900"/>', ''),
  ],
  [
    'with an important colour',
    drawing('<text y="30" fill="red">Pier</text>'),
    drawing('<text y="30" style="fill:red !important">Pier</text>'),
  ],
  [
    'with colours made of others',
    drawing('<path fill="#00f" d="M0 0h90v60z"/>'),
    drawing('<path style="fill:var(--a,rgb(from #00a r g clamp(0, (b + 99), 255)))" d="M0 0h90v60z"/>'),
  ],
])('a drawing %s shows', async (_, plain, other) => {
  expect(await drawText(other)).toBe(await drawText(plain));
  expect(await drawText(other)).toContain('<image');
});

test('a drawing is read in whatever encoding it comes', async () => {
  const text = drawing('<text y="30">Grüße</text>');
  const inUtf16 = Uint16Array.from(`\ufeff${text}`, (letter) => letter.charCodeAt(0));
  expect(await draw(inUtf16.buffer)).toBe(await drawText(text));
});

test('a picture that stands in an address is made harmless too', async () => {
  const png =
    'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAAAAAA6fptVAAAACklEQVR4nGNgAAAAAgABSK+kcQAAAABJRU5ErkJggg==';
  expect(await drawAddress(png)).toBe(png);
  expect(await drawAddress(inAddress('<path d="M0 0h9v9z"/>'))).toMatch(/^data:image\/svg\+xml,.*data%3Aimage%2Fpng/);
  expect(
    await drawAddress('data:image/webp;base64,UklGRh4AAABXRUJQVlA4TBEAAAAvf/6fDwdQxBJVtf+BiOh/AAA='),
  ).toBeUndefined();
});

/** Where the texts of a drawing begin and end. */
async function inkOf(text: string) {
  const image = new Image();
  image.src = `data:image/svg+xml,${encodeURIComponent((await drawText(text)) ?? '')}`;
  await image.decode();
  const canvas = new OffscreenCanvas(90, 60).getContext('2d');
  canvas?.drawImage(image, 0, 0);
  const { data = [] } = canvas?.getImageData(0, 0, 90, 60) ?? {};
  const columns = Array.from(data, (value, at) => (at % 4 === 3 && value > 30 ? Math.floor(at / 4) % 90 : -1));
  const painted = columns.filter((column) => column >= 0);
  return { left: Math.min(...painted), right: Math.max(...painted) };
}

/** The colours of a drawing's parts, since its edges may differ. */
async function colorsOf(text: string) {
  const image = new Image();
  image.src = `data:image/svg+xml,${encodeURIComponent(text)}`;
  await image.decode();
  const canvas = new OffscreenCanvas(15, 10).getContext('2d');
  if (!canvas) throw new Error('No canvas');
  canvas.imageSmoothingQuality = 'high';
  canvas.drawImage(image, 0, 0, 15, 10);
  const colors = [...canvas.getImageData(0, 0, 15, 10).data];
  expect(new Set(colors).size).toBeGreaterThan(3);
  return colors;
}
