const MODULE = '/react-native-web/dist/exports/StyleSheet/compiler/normalizeValue.js';
const FUNCTION = 'function normalizeValueWithProperty(value, property) {';
const IN_REM =
  'if (typeof value === "number" && (property === "fontSize" || property === "lineHeight")) return value / 16 + "rem";';

/**
 * Lets texts grow with the size that people choose for them. react-native-web writes their sizes in px, which never
 * change; rem is the same while nothing is chosen. A size given as text, such as "24px", stays as it is.
 */
export const scalingText = () => ({
  name: 'scaling-text',
  transform(code: string, id: string) {
    if (!id.replaceAll('\\', '/').split('?')[0]?.endsWith(MODULE)) return undefined;
    if (!code.includes(FUNCTION)) throw new Error(`Text sizes are worked out elsewhere now, not in ${MODULE}`);
    return { code: code.replace(FUNCTION, `${FUNCTION}\n${IN_REM}`), map: null };
  },
});
