/** Variants of Latin letters that Unicode can't decompose, each after the plain letters that replace them. */
const UNDIVIDED =
  'A:ȺᴀⱯ AA:Ꜳ AE:ÆǢǼᴁ AO:Ꜵ AU:Ꜷ AV:ꜸꜺ AY:Ꜽ B:ƁƂɃʙᴃ C:ƇȻᴄꜾ D:ĐƊƋǅǲᴅꝹ E:ƎƐɆᴇⱻ ET:Ꝫ F:ƑꜰꝻ G:ƓǤɢʛꝽ H:ĦʜⱧ I:Ɨɪ IS:Ꝭ J:Ɉᴊ K:ƘᴋⱩꝀꝂꝄ ' +
  'L:ĿŁǈȽʟᴌⱠⱢꝈꞀ M:ƜᴍⱮ N:ƝǋȠɴᴎ O:ØƆƟǾᴏᴐꝊꝌ OE:Œɶ OI:Ƣ OO:Ꝏ OU:Ȣᴕ P:ƤᴘⱣꝐꝒꝔ Q:ꝖꝘ R:ɌʀʁᴙᴚⱤꞂ S:ꜱꞄ SS:ẞ T:ŦƬƮȾᴛꞆ TZ:Ꜩ U:ᴜ V:ƲɅᴠꝞ VY:Ꝡ ' +
  'W:ᴡⱲ Y:ƳɎʏỾ Z:ƵȤᴢⱫ a:ɐᶏẚⱥ aa:ꜳ ae:æǣǽᴂ ao:ꜵ au:ꜷ av:ꜹꜻ ay:ꜽ b:ƀƃɓᵬᶀ c:ƈȼɕↄꜿ d:đƌȡɖɗᵭᶁᶑꝺ e:ǝɇɘɛᶒᶓⱸ et:ꝫ f:ƒᵮᶂꝼ ' +
  'g:ǥɠɡᵷᵹᶃ h:ħɥɦʮʯⱨ hv:ƕ i:ıɨᴉᶖ is:ꝭ j:ȷɉɟʄʝ k:ƙʞᶄⱪꝁꝃꝅ l:ŀłƚȴɫɬɭᶅⱡꝉꞁ m:ɯɰɱᵯᶆ n:ƞȵɲɳᵰᶇ o:øǿɔɵᴑᴓᶗⱺꝋꝍ oe:œᴔ oi:ƣ oo:ꝏ ou:ȣ ' +
  'p:ƥᵱᵽᶈꝑꝓꝕ q:ɋʠꝗꝙ r:ɍɹɺɻɼɽɾɿᵲᵳᶉⱹꞃ s:ȿʂᵴᶊẜẝꞅ ss:ß t:ŧƫƭȶʇʈᵵⱦꞇ th:ᵺ tz:ꜩ u:ᴝᶙ ue:ᵫ um:ꝸ v:ʋʌᶌⱱⱴꝟ vy:ꝡ w:ʍⱳ x:ᶍ ' +
  'y:ƴɏʎỿ z:ƶȥɀʐʑᵶᶎⱬ';

/** Ranges with letters that Unicode can decompose. Others, such as full-width letters, stay as they are. */
const DIVIDED = [...lettersBetween(0xc0, 0x24f), ...lettersBetween(0x1e00, 0x1eff), ...'ᵢᵣᵤᵥⱼₐₑₒₓﬀﬁﬂﬃﬄﬆ'];

/** What the names of today's languages are written in, where several letters may be the same to whoever searches. */
const IN_NAMES = [
  ...lettersBetween(0xc0, 0x17f),
  ...'ƠơƯưȘșȚț',
  ...lettersBetween(0x1ea0, 0x1ef9),
  ...lettersBetween(0x386, 0x3ce), // Greek
  ...lettersBetween(0x400, 0x45f), // Cyrillic
  ...lettersBetween(0x622, 0x64a), // Arabic
  ...'کی', // Persian
  ...lettersBetween(0xff10, 0xff5a), // wide ones, as East Asian keyboards write digits and Latin letters
];

let table: ReadonlyMap<string, string> | undefined;

/** The plain letters that replace accented and other variants of Latin letters. */
export function latinMap() {
  table ??= new Map([
    ...DIVIDED.map((letter): [string, string] => [letter, letter.normalize('NFKD').replace(/\p{M}/gu, '')]).filter(
      ([, plain]) => /^[a-z]+$/i.test(plain),
    ),
    ...UNDIVIDED.split(' ').flatMap((entry) => {
      const [plain = '', letters = ''] = entry.split(':');
      return [...letters].map((letter): [string, string] => [letter, plain]);
    }),
  ]);
  return table;
}

/** "Crème Brûlée" becomes "Creme Brulee". Characters of other scripts stay. */
export const latinise = (text: string) => text.replace(/[^a-z\d]/gi, map);

export const map = (character: string) => latinMap().get(character) ?? character;

/** Accents, the short vowels of Arabic, and the joints within a Persian word. Vowels of Hindi or Thai are none. */
const LEFT_OUT = /[\u0300-\u036f\u064b-\u0655\u200c]/g;

/** What the keys of a Persian keyboard write for letters of an Arabic one. */
const PERSIAN: Readonly<Record<string, string>> = { ي: 'ی', ى: 'ی', ك: 'ک' };

/**
 * What two texts have in common that are the same to whoever searches: "Zürich" and "ZURICH", "İzmir" and "izmir",
 * "Γραφείο" and "ΓΡΑΦΕΙΟ", or the same word from a Persian and an Arabic keyboard.
 */
export function searchForm(text: string): string {
  if (/^[ -~]*$/.test(text)) return text.toUpperCase();
  // Capitals, since "ς" and "σ" have the same one, as have "ı" and "i".
  const capitals = text.normalize('NFKD').replace(LEFT_OUT, '').toUpperCase();
  return capitals.replace(/[À-ɏيىك]/g, (letter) => PERSIAN[letter] ?? map(letter));
}

/** A typed term in the letters of servers: "é" is one character, and "İ" a plain "I", as in the names of many Turks. */
export const toSearchTerm = (typed: string) => typed.normalize('NFC').replaceAll('i\u0307', 'i').replaceAll('İ', 'I');

/** Small letters as servers have them in names: that of a Turkish "İ" is "i", which JavaScript gives a second dot. */
export const toSmallLetters = (text: string) => text.toLowerCase().replaceAll('i\u0307', 'i');

/**
 * The terms to ask a server for. To most servers the letters of a Persian and an Arabic keyboard differ, so names may be
 * written in either. Nor do they know that "ırmak" is how Turks write "Irmak" in small letters.
 */
export function toSearchTerms(typed: string): string[] {
  const term = toSearchTerm(typed);
  const turkish = term.replace(/(?<!\p{L})ı/gu, 'i');
  const persian = term.replace(/[يىك]/g, (letter) => PERSIAN[letter] ?? letter);
  return [...new Set([term, turkish, persian, persian.replaceAll('ی', 'ي').replaceAll('ک', 'ك')])];
}

let forms: readonly string[] | undefined;
const variants = new Map<string, string>();

/**
 * Other letters that the typed one also finds, in both cases, as ranges for a pattern: "c" has "Ç-Çç-çĆ-č" and more. A
 * Latin letter that was typed with an accent finds only itself.
 */
export function variantsOf(letter: string): string {
  const form = searchForm(letter);
  if (/^[A-Z]/.test(form) && form !== letter.toUpperCase()) return '';
  forms ??= IN_NAMES.map(searchForm);
  const isVariant = (index: number) => forms?.[index] === form;
  const ends = (one: string, index: number) => [
    isVariant(index) && !isVariant(index - 1) ? `${one}-` : '',
    isVariant(index) && !isVariant(index + 1) ? one : '',
  ];
  const known = variants.get(form) ?? IN_NAMES.flatMap(ends).join('');
  variants.set(form, known);
  return known;
}

function lettersBetween(first: number, last: number) {
  return Array.from({ length: last - first + 1 }, (_, index) => String.fromCodePoint(first + index));
}
