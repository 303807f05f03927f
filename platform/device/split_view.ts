import { addDimensionsListener, getWindowDimensions } from './window_dimensions';

export interface DeviceForm {
  isTablet: boolean;
  /** Always false: a browser doesn't tell, so a narrow window counts as a phone. */
  isSplit: boolean;
}

const TABLET = { width: 700, height: 500 };

export function isRunningInSplitView(): DeviceForm {
  const { width, height } = getWindowDimensions();
  return { isTablet: width >= TABLET.width && height >= TABLET.height, isSplit: false };
}

/** Calls the listener when the window has become as large as a tablet's, or smaller than that. */
export function addSplitViewListener(listener: (form: DeviceForm) => void) {
  let known = isRunningInSplitView();
  return addDimensionsListener(() => {
    const next = isRunningInSplitView();
    if (next.isTablet === known.isTablet) return;
    known = next;
    listener(next);
  });
}
