/*
 * Works out the resting heights of the server sheet from the number of servers and the window's
 * height.
 */
import { BUTTON_HEIGHT, TITLE_HEIGHT } from '@/constants/bottom_sheet';
import type { ServersModel } from '@/database/models/server';
import { bottomSheetSnapPoint } from '@/utils/device';

const SERVER_ITEM_HEIGHT = 75;
const PUSH_ALERT_TEXT_HEIGHT = 42;

/** Returns the heights of the sheet. Each signed-in server gets space for a warning. */
export function snapPointsFor(servers: readonly Pick<ServersModel, 'lastActiveAt'>[], windowHeight: number) {
  const highest = Math.ceil(windowHeight * 0.6);
  // A server whose `lastActiveAt` is 0 gets no space for a warning. Two signed-in servers add 2 *
  // 42 = 84.
  const warnings = servers.filter(({ lastActiveAt }) => lastActiveAt).length * PUSH_ALERT_TEXT_HEIGHT;
  const needed = bottomSheetSnapPoint(servers.length, SERVER_ITEM_HEIGHT) + TITLE_HEIGHT + BUTTON_HEIGHT + warnings;
  // If the content reaches the limit exactly, it already gets the 80% stop.
  return needed < highest ? [1, needed] : [1, highest, '80%'];
}
