/** Colours the strip above the app. Browsers choose the colour of its text themselves, after the strip's own. */
export function setStatusBarColor(color: string) {
  const meta = document.querySelector<HTMLMetaElement>('meta[name="theme-color"]') ?? document.createElement('meta');
  meta.name = 'theme-color';
  meta.content = color;
  if (!meta.isConnected) document.head.append(meta);
}
