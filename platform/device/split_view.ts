import { addDimensionsListener, getWindowDimensions } from './window_dimensions';

export interface DeviceForm {
  isTablet: boolean;
  /** Never in a browser: a window made narrow counts as a phone. */
  isSplit: boolean;
}

const TABLET = { width: 700, height: 500 };

export function isRunningInSplitView(): DeviceForm {
  const { width, height } = getWindowDimensions();
  return { isTablet: width >= TABLET.width && height >= TABLET.height, isSplit: false };
}

/** "SplitViewChanged": tells the new form when it has become another. */
export function addSplitViewListener(listener: (form: DeviceForm) => void) {
  let known = isRunningInSplitView();
  return addDimensionsListener(() => {
    const next = isRunningInSplitView();
    if (next.isTablet === known.isTablet) return;
    known = next;
    listener(next);
  });
}
