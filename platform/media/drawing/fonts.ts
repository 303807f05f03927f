declare const fonts: FontFaceSet;

const FONTS = /@font-face\s*\{([^}]*)\}/g;

/** Lets texts show in the fonts that a drawing brings with it. */
export async function loadFonts(drawing: string) {
  if (!('fonts' in self)) return;
  for (const [, rule = ''] of drawing.matchAll(FONTS)) {
    const [, family] = /font-family:\s*["']?([^;"']+)/.exec(rule) ?? [];
    const [, unicodeRange] = /unicode-range:([^;]+)/.exec(rule) ?? [];
    const [, file] = /;base64,([\w+/=]+)/.exec(rule) ?? [];
    if (!family || !file) continue;
    const source = Uint8Array.from(atob(file), (byte) => byte.charCodeAt(0));
    try {
      fonts.add(await new FontFace(family.trim(), source, unicodeRange ? { unicodeRange } : {}).load());
    } catch {
      // then another font shows
    }
  }
}
