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

/** Those of today's languages. */
const IN_NAMES = [...lettersBetween(0xc0, 0x17f), ...'ƠơƯưȘșȚț', ...lettersBetween(0x1ea0, 0x1ef9)];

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

const variants = new Map<string, string>();

/** The variants of a plain letter, in both cases, as ranges for a pattern: "c" has "Ç-Çç-çĆ-č" and more. */
export function variantsOf(letter: string): string {
  const plain = letter.toLowerCase();
  const isVariant = (index: number) => map(IN_NAMES[index] ?? '').toLowerCase() === plain;
  const ends = (one: string, index: number) => [
    isVariant(index) && !isVariant(index - 1) ? `${one}-` : '',
    isVariant(index) && !isVariant(index + 1) ? one : '',
  ];
  const known = variants.get(plain) ?? IN_NAMES.flatMap(ends).join('');
  variants.set(plain, known);
  return known;
}

function lettersBetween(first: number, last: number) {
  return Array.from({ length: last - first + 1 }, (_, index) => String.fromCodePoint(first + index));
}
