import { addDimensionsListener, getWindowDimensions } from './window_dimensions';

export interface DeviceForm {
  /** False in a narrow window, also that of a tablet which shares its screen with another app. */
  isTablet: boolean;
}

const TABLET = { width: 700, height: 500 };

export function getDeviceForm(): DeviceForm {
  const { width, height } = getWindowDimensions();
  return { isTablet: width >= TABLET.width && height >= TABLET.height };
}

/** Calls the listener when the window has become as large as a tablet's, or smaller than that. */
export function addSplitViewListener(listener: (form: DeviceForm) => void) {
  let known = getDeviceForm();
  return addDimensionsListener(() => {
    const next = getDeviceForm();
    if (next.isTablet === known.isTablet) return;
    known = next;
    listener(next);
  });
}
