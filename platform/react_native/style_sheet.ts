import WebStyleSheet from 'react-native-web/dist/exports/StyleSheet/index.js';

type Styles = Parameters<typeof WebStyleSheet.create>[0];

let isStarting = true;

/**
 * The styles of code that loads at the start are made when they are first used: most of them belong to screens that
 * don't show yet. Later nobody waits while code loads, and its styles are made at once.
 */
export const StyleSheet = {
  ...WebStyleSheet,
  create: (styles: Styles) => (isStarting ? createOnUse(styles) : WebStyleSheet.create(styles)),
};

/** Call this when the first screen shows. */
export function createStylesAtOnce() {
  isStarting = false;
}

function createOnUse(styles: Styles) {
  const sheet = {};
  for (const [name, style] of Object.entries(styles)) {
    const get = () => {
      const value = WebStyleSheet.create({ style }).style;
      Object.defineProperty(sheet, name, { value });
      return value;
    };
    Object.defineProperty(sheet, name, { configurable: true, enumerable: true, get });
  }
  return sheet;
}
