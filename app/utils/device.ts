import { getCurrentActivityName } from '@platform/device/activity';
import { isRunningInSplitView } from '@platform/device/split_view';
import { STATUS_BAR_HEIGHT } from '@/constants/view';

/** Keeps the last row of a sheet off the screen's edge. */
const ROOM_BELOW_ROWS = 16;

/** A tablet that shares its screen with another app counts as a phone. */
export function isTablet() {
  const { isTablet, isSplit } = isRunningInSplitView();
  return isTablet && !isSplit;
}

/** False on the page that takes in what another app shares. */
export const isMainActivity = () => getCurrentActivityName() === 'MainActivity';

/** The height at which a bottom sheet with that many rows rests. */
export const bottomSheetSnapPoint = (itemCount: number, itemHeight: number) =>
  itemCount * itemHeight + STATUS_BAR_HEIGHT + ROOM_BELOW_ROWS;
