import { systemName } from './application';
import { ScreenCover } from './screen_cover';

const LEAVING = ['visibilitychange', 'blur', 'focus', 'pageshow'];
const isPhone = systemName === 'Android' || systemName === 'iOS';

const cover = new ScreenCover();
let enabled = false;
let watching = false;

/**
 * Blurs the app while it is hidden, so that the system's list of open apps shows nothing of it. Phones take the picture
 * for that list before the page is hidden, so there it is blurred as soon as it loses the focus. A browser can't
 * prevent screenshots.
 */
export function enableBlurScreen(enable: boolean) {
  enabled = enable;
  if (!globalThis.document) return;
  if (!watching) {
    watching = true;
    for (const event of LEAVING) window.addEventListener(event, update);
  }
  update();
}

function update() {
  const away = document.visibilityState === 'hidden' || (isPhone && !document.hasFocus());
  if (enabled && away) cover.show({ blurred: true });
  else cover.hide();
}
