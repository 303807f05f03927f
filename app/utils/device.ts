import { getCurrentActivityName } from '@platform/device/activity';
import { getDeviceForm } from '@platform/device/split_view';
import { STATUS_BAR_HEIGHT } from '@/constants/view';

/** Room between the last row of a sheet and the edge of the screen. */
const ROOM_BELOW_ROWS = 16;

/** A tablet that shares its screen with another app counts as a phone. */
export const isTablet = () => getDeviceForm().isTablet;

/** False on the page that receives what another app shares. */
export const isMainActivity = () => getCurrentActivityName() === 'MainActivity';

/** The height of a bottom sheet that shows all of its rows. */
export const bottomSheetSnapPoint = (itemCount: number, itemHeight: number) =>
  itemCount * itemHeight + STATUS_BAR_HEIGHT + ROOM_BELOW_ROWS;
