import type { StatusBarStyle } from 'react-native';

/** The strip above the app. Browsers choose the colour of its text themselves, after the strip's own. */
export function StatusBar() {
  return null;
}

StatusBar.currentHeight = 0;
StatusBar.setBarStyle = (_style: StatusBarStyle, _animated?: boolean) => {};
StatusBar.setHidden = (_hidden: boolean) => {};
StatusBar.setTranslucent = (_translucent: boolean) => {};

StatusBar.setBackgroundColor = (color: string, _animated?: boolean) => {
  if (!globalThis.document) return;
  const meta = document.querySelector<HTMLMetaElement>('meta[name="theme-color"]') ?? document.createElement('meta');
  meta.name = 'theme-color';
  meta.content = color;
  if (!meta.isConnected) document.head.append(meta);
};
