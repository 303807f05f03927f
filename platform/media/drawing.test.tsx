/*
 * Checks from both sides that the weighing lets ordinary drawings through with the same look, and
 * refuses short ones that would cost a browser far too much. The texts are built by small helpers
 * that nest parts nine at a time, so a few hundred characters stand for millions of shapes. Each
 * text goes in as bytes or as a `data:` address, and comes back rewritten or as undefined. The
 * accepted ones are drawn and compared by pixels, so the tests need a browser that really draws.
 * Each call of the weighing resets its counters and its deadline, so the cases don't depend on
 * their order.
 */
import { expect, test } from 'vitest';
import { weighAddress, weighDrawing } from './drawing';
import { weighDrawings } from './weigh_drawings';

/**
 * Both namespaces are declared because some drawings write `xlink:href`, and in XML a prefix that
 * isn't declared is an error.
 */
const SVG = 'xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink"';
/**
 * Gives UTF-8, which `decode` assumes when a file has neither a byte order mark nor a named
 * encoding.
 */
const bytesOf = (text: string) => new TextEncoder().encode(text);
const drawing = (content: string) => `<svg ${SVG} width="90" height="60">${content}</svg>`;
/**
 * `btoa` throws for letters beyond U+00FF, so the content has to stay within Latin-1.
 */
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
      <switch><g><rect x="20" class="st1" width="50" height="30"/></g></switch></svg>`,
  'with masks, a shadow and a photo as pattern': drawing(`<defs>
      <filter id="filter0_d" x="0" y="0" width="90" height="60" filterUnits="userSpaceOnUse"><feFlood flood-opacity="0"/>
        <feOffset dy="4"/><feGaussianBlur stdDeviation="2"/><feBlend in="SourceGraphic"/></filter>
      <pattern id="pattern0" width="1" height="1" patternContentUnits="objectBoundingBox"><use xlink:href="#image0" transform="scale(0.1)"/></pattern>
      <image id="image0" width="10" height="10" xlink:href="data:image/gif;base64,R0lGODlhAQABAIAAAP8AAAAAACwAAAAAAQABAAACAkQBADs="/></defs>
    <mask id="mask0" style="mask-type:alpha"><path d="M9 9h70v40H9z" fill="white"/></mask>
    <g mask="url(#mask0)" id="Frame 1 (copy)"><rect width="60" height="40" fill="url(#pattern0)"/></g>
    <g filter="url(#filter0_d)"><circle cx="60" cy="30" r="12" fill="#0C6"/></g>`),
  'of a diagram': `<svg ${SVG} width="90" height="60" content="&lt;mxfile&gt;image=data:image/png,&lt;/mxfile&gt;"><defs>
      <marker id="arrow" markerWidth="8" markerHeight="8" refX="4" refY="4" orient="auto"><path d="M0 0 8 4 0 8z"/></marker></defs>
    <a xlink:href="#arrow"><path d="M5.123456 5.123456 L60.123456 5 L60 40" fill="none" stroke="#369" stroke-dasharray="3 3" marker-mid="url(#arrow)"/></a>
    <linearGradient id="sky"><stop stop-color="#9cf"/></linearGradient>${`<path fill="url(#sky)" d="M0 0${'h.123456'.repeat(99)}"/>`.repeat(9)}
    <image x="5" y="20" width="45" height="30" xlink:href="${inAddress('<circle cx="40" cy="30" r="20" fill="#c39"/>')}"/>
    <foreignObject x="5" y="30" width="80" height="30"><div xmlns="http://www.w3.org/1999/xhtml" style="font: 12px sans-serif">Pier 3</div></foreignObject></svg>`,
  'of a plot': drawing(`<defs><style type="text/css">*{stroke-linejoin: round; stroke-linecap: butt}</style>
      <path id="m1" d="M 0 3 C 0.8 3 1.6 2.7 2.1 2.1 C 2.7 1.6 3 0.8 3 0 C 3 -0.8 2.7 -1.6 2.1 -2.1 z" style="stroke: #1f77b4"/></defs>
    <g clip-path="url(#p0)">${Array.from({ length: 9000 }, (_, at) => `<use xlink:href="#m1" x="${at % 89}" y="${(at * 7) % 53}" style="fill: #1f77b4; stroke: #1f77b4"/>`).join('')}</g>
    <path d="M 5 30${Array.from({ length: 9000 }, (_, at) => `L${5 + at / 120} ${20 + ((at * 7) % 19)}`).join('')}" style="fill: none; stroke: #2ca02c"/>
    <path d="M 9 9 h 70" style="fill: none; stroke-dasharray: 0.8,1.32; stroke: #b0b0b0"/>
    <g transform="scale(0.01)"><path id="m2" d="M 2000 4000 h 9999 v 9999 z"/>${'<use xlink:href="#m2"/>'.repeat(400)}</g>
    <clipPath id="p0"><rect x="5" y="5" width="80" height="50"/></clipPath>`),
};

test.each(Object.entries(ORDINARY))('a drawing %s looks the same once weighed', async (_, text) => {
  // A refused drawing becomes an empty text here. That is no picture, so decoding it in `pixelsOf`
  // fails the test.
  const weighed = weighDrawing(bytesOf(text))?.text ?? '';
  // The texts themselves would differ: entities are resolved, style sheets are written anew from
  // their parsed rules, and embedded drawings change from base64 to percent encoding. Only the
  // look has to stay.
  expect(await pixelsOf(weighed)).toEqual(await pixelsOf(text));
});

/** Parts, each of which refers to the one before as often as `use` is written. */
const nested = (part: (use: string, at: number) => string, use: (at: number) => string, length = 7) =>
  Array.from({ length }, (_, at) => part(use(at).repeat(9), at + 1)).join('');
/**
 * The innermost part. Its id is `p0` because `nested` counts from 0: the first part it makes is
 * `p1`, which refers to `p0` nine times.
 */
const SHAPE = '<path id="p0" d="M0 0h9v9z"/>';
/**
 * Three levels hold 9 + 81 + 729 = 819 copies of the shape and weigh about 380,000 characters,
 * well below the limit of 15,000,000. So the case with a drawing within is refused only because
 * its image is used 99 times more, which makes about 38,000,000.
 */
const usesOf = (levels: number) =>
  SHAPE +
  nested(
    (inner, at) => `<g id="p${at}">${inner}</g>`,
    (at) => `<use href="#p${at}"/>`,
    levels,
  );
/**
 * With seven levels, `p7` alone stands for 9^7 = 4,782,969 shapes. At 200 characters or more for
 * each, that is about a billion.
 */
const uses = usesOf(7);
/**
 * `refer` writes the whole attribute, so the same nesting can be tried with a plain attribute, a
 * class, a variable or an escaped name. It gets the number of the mask before; no mask is called
 * `p0`, and a reference that finds nothing adds no part.
 */
const masks = (refer: (at: number) => string) =>
  nested(
    (inner, at) => `<mask id="p${at}">${inner}</mask>`,
    (at) => `<rect width="9" height="9" ${refer(at)}/>`,
  );

// The rows reach different limits. Some are added up: 500 strokes of 4002 units make 2,001,000
// units, and dashes of 0.5 weigh 20 characters a unit, so 40,020,000. Others are refused before
// any weight is known: each `feBlend` without inputs takes the step before twice, so the tenth of
// the twenty has 1024 ways, over the limit of 1000.
test.each([
  ['parts used by parts', drawing(uses)],
  ['masks', drawing(masks((at) => `mask="url(#p${at})"`))],
  ['escaped names', drawing(masks((at) => `mask="u\\72l(\\23 p${at})"`))],
  [
    'masks named in a style sheet',
    drawing(
      `<style>${nested(
        (_, at) => `.c${at}{mask:url(#p${at})}`,
        () => '',
      )}</style>${masks((at) => `class="c${at}"`)}`,
    ),
  ],
  ['variables', drawing(masks((at) => `style="--m:url(#p${at});mask:var(--m)"`))],
  [
    'variables of a style sheet',
    drawing(
      `<style>${nested(
        (_, at) => `@property --m${at}{syntax:"*";inherits:false;initial-value:url(#p${at})}`,
        () => '',
      )}</style>${masks((at) => `style="mask:var(--m${at})"`)}`,
    ),
  ],
  [
    'patterns that are inherited',
    drawing(
      `<rect width="9" height="9" fill="url(#p7)"/>${nested(
        (inner, at) => `<g fill="url(#p${at - 1})"><pattern id="p${at}" width="9" height="9">${inner}</pattern></g>`,
        () => '<rect width="9" height="9"/>',
      )}`,
    ),
  ],
  [
    'marks on the points of lines',
    drawing(`<marker id="m">${SHAPE.repeat(2000)}</marker><path d="M0 0${'h1'.repeat(9000)}" marker-mid="url(#m)"/>`),
  ],
  ['a drawing within', drawing(`<image id="i" href="${inAddress(usesOf(3))}"/>${'<use href="#i"/>'.repeat(99)}`)],
  [
    'a photo that is small but huge',
    drawing('<image href="data:image/webp;base64,UklGRh4AAABXRUJQVlA4TBEAAAAvf/6fDwdQxBJVtf+BiOh/AAA="/>'),
  ],
  [
    'a line that crosses itself, with one point far away',
    drawing(
      `<path d="M9999999 0M0 0${Array.from({ length: 50_000 }, (_, at) => `L${(at * 37) % 89} ${(at * 23) % 59}`).join('')}"/>`,
    ),
  ],
  [
    'a photo of thousands of scans',
    drawing(`<image href="data:image/jpeg;base64,${btoa('\xff\xda\0\x08\x01\x01\0\x01?\0\0'.repeat(2000))}"/>`),
  ],
  ['millions of dashes', drawing(`<path d="M0 0${'h2000v1h-2000v1'.repeat(500)}" stroke-dasharray="0.5"/>`)],
  [
    'a style sheet that repeats itself',
    drawing(`<style>${'.a{fill:url(#p0)}'.repeat(9000)}</style>${SHAPE}${'<g class="a"/>'.repeat(3000)}`),
  ],
  ['letters of dashes', drawing(`<text font-size="60" stroke-dasharray="0.001" stroke="red">Pier</text>`)],
  [
    'texts within each other',
    drawing(
      `<foreignObject><div xmlns="http://www.w3.org/1999/xhtml">${'<p>'.repeat(300)}${'</p>'.repeat(300)}</div></foreignObject>`,
    ),
  ],
  [
    'an address with a break in it',
    drawing(`<rect style="--m:url(&quot;da&#9;ta:image/svg+xml,x&quot;);mask:var(--m)"/>`),
  ],
  ['blurs', drawing('<g style="filter:blur(1px)"/>'.repeat(200))],
  [
    'shadows of texts',
    drawing(`<g style="text-shadow:${Array(200).fill('0 0 red').join()}">${'<text>a</text>'.repeat(200)}</g>`),
  ],
  [
    'lines that are cut out of each other',
    drawing(`<clipPath>${`<path d="M0 0${'L9 9 0 5'.repeat(1000)}"/>`.repeat(9)}</clipPath>`),
  ],
  [
    'parts whose names an animation has too',
    drawing(
      `<use href="#p7"/>${nested(
        (inner, at) => `<set id="p${at}" attributeName="class"/><g id="p${at}">${inner}</g>`,
        (at) => `<use href="#p${at}"/>`,
      )}${SHAPE}`,
    ),
  ],
  ['a name that stands for elements', `<!DOCTYPE svg [<!ENTITY a "&#60;g/>">]>${drawing('&a;')}`],
  ['thousands of names', `<!DOCTYPE svg [<!ENTITY a "b">]>${drawing('&a;'.repeat(1100))}`],
  ['steps of a filter that double', drawing(`<filter>${'<feBlend/>'.repeat(20)}</filter>`)],
  ['a rule that compares neighbours', drawing('<style>b ~ a{fill:red}</style>')],
  [
    'a long style for thousands of elements',
    drawing(`<style>g{transform:${'rotate(1deg)'.repeat(300)}}</style>${'<g/>'.repeat(3000)}`),
  ],
  ['more than texts in a label', drawing('<foreignObject><q xmlns="http://www.w3.org/1999/xhtml"/></foreignObject>')],
  ['wide dashes', drawing('<circle r="20" style="stroke:red;stroke-width:90" stroke-dasharray=".001"/>')],
  ['a filter far beyond it', drawing('<filter width="199999"><feGaussianBlur stdDeviation="9"/></filter>')],
  ['a book', drawing(`<text>${'a'.repeat(400_000)}</text>`)],
  ['thousands of marks on a letter', drawing(`<text>a${'\u1088'.repeat(9000)}</text>`)],
])('a small drawing with %s is refused', (_, text) => {
  // The result is undefined whatever the reason, since `weighDrawing` catches all that is thrown
  // on the way. A new row should therefore pass every check that comes before the one it is meant
  // for.
  expect(weighDrawing(bytesOf(text))).toBeUndefined();
});

// The deadline in the weighing is looked at between elements and while a line is measured, but not
// while a style sheet is read. Only a clock outside shows how long that takes.
test('weighing a style sheet that names a part 50,000 times takes no longer than showing it', () => {
  const start = performance.now();
  weighDrawing(bytesOf(drawing(`<style>${'#b{fill:url(#a)}'.repeat(50_000)}</style><g id="a"/><g id="b"/>`)));
  // Here one variable holds all the references. Its value is longer than 300 characters, so it is
  // dropped instead of being followed for each element that `*` matches.
  weighDrawing(bytesOf(drawing(`<style>*{--x:${'url(#a)'.repeat(50_000)}}</style><g id="a"/>`)));
  expect(performance.now() - start).toBeLessThan(5000);
});

test('a drawing is weighed in whatever encoding it comes', () => {
  // The byte order mark in front is what `decode` recognises; on a little-endian machine its bytes
  // read as `ÿþ`. Letters beyond U+FFFF would lose their second half here.
  const inUtf16 = (text: string) =>
    new Uint8Array(Uint16Array.from(`\ufeff${text}`, (letter) => letter.charCodeAt(0)).buffer);
  // This has to hold for the next line to mean anything, since a text decoded wrongly would be
  // refused as well.
  expect(weighDrawing(inUtf16(drawing('<text>Grüße</text>')))?.text).toContain('Grüße');
  expect(weighDrawing(inUtf16(drawing(uses)))).toBeUndefined();
});

test('a picture that stands in an address is weighed too', () => {
  const png =
    'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAAAAAA6fptVAAAACklEQVR4nGNgAAAAAgABSK+kcQAAAABJRU5ErkJggg==';
  // A photo's address comes back as it was; only drawings are rewritten.
  expect(weighAddress(png)).toBe(png);
  // The base64 went in, but percent-encoded text comes out, so it has to be decoded before the
  // shape can be found.
  expect(decodeURIComponent(weighAddress(inAddress(SHAPE)) ?? '')).toContain(SHAPE);
  // Too heavy a drawing, the small but huge photo from the table above, and data that isn't
  // base64, for which `atob` throws.
  for (const address of [
    inAddress(uses),
    'data:image/webp;base64,UklGRh4AAABXRUJQVlA4TBEAAAAvf/6fDwdQxBJVtf+BiOh/AAA=',
    'data:image/svg+xml;base64,?',
  ])
    expect(weighAddress(address)).toBeUndefined();
});

test('an animation can’t exchange what was weighed', () => {
  const text = drawing(`<use href="#a"><set attributeName="href" to="#b"/><animate attributeName="x" to="9"/></use>`);
  // The `set` would point the use at another part after `#a` was counted, so it is removed. The
  // `animate` only moves `x` to a small number and stays.
  expect(weighDrawing(bytesOf(text))?.text).toMatch(/<use href="#a"><animate /);
});

test('a page that is to show many heavy drawings rests in between', async () => {
  weighDrawings();
  // 9000 elements at 200 characters weigh 1,800,000, about an eighth of the limit: heavy, but not
  // refused.
  const heavy = bytesOf(drawing('<g/>'.repeat(9000)));
  const times = await Promise.all(
    Array.from({ length: 3 }, () => {
      const { port1, port2 } = new MessageChannel();
      // Each message has bytes of its own, so whatever happens to one buffer leaves the others as
      // they are.
      const data = { drawing: heavy.slice().buffer };
      navigator.serviceWorker.dispatchEvent(new MessageEvent('message', { data, ports: [port2] }));
      return new Promise<number>((resolve) => {
        // Setting `onmessage` also starts the port, and an answer that came earlier would have
        // waited in it.
        port1.onmessage = () => resolve(performance.now());
      });
    }),
  );
  // All three were sent in the same turn, so the time between the first and the third answer spans
  // two gaps.
  expect((times[2] ?? 0) - (times[0] ?? 0)).toBeGreaterThan(500);
});

async function pixelsOf(text: string) {
  const image = new Image(90, 60);
  // Without the encoding, the first `#` of a colour or reference would end the address.
  image.src = `data:image/svg+xml,${encodeURIComponent(text)}`;
  await image.decode();
  const canvas = new OffscreenCanvas(90, 60).getContext('2d');
  canvas?.drawImage(image, 0, 0, 90, 60);
  const { data } = canvas?.getImageData(0, 0, 90, 60) ?? {};
  // An untouched canvas holds nothing but zeros. Without this check, two pictures that both stayed
  // blank would count as equal.
  expect(new Set(data).size).toBeGreaterThan(3);
  return data;
}
