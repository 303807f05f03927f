export const avatarL = 96;
export const avatarM = 72;
export const usernameL = 110;
export const usernameM = 92;

/** The space on each side of a name on a card. */
export const CARD_PADDING = 10;

/** The height that halo, name and padding add to the avatar. */
const ROOM_AROUND_AVATAR = 60;
const HOST_BADGE_HEIGHT = 22;

export interface Size {
  width: number;
  height: number;
}

/** Whether `count` cards with large avatars fit without scrolling. */
export function largeCardsFit(count: number, { width, height }: Size): boolean {
  const perRow = Math.floor(width / (usernameL + 2 * CARD_PADDING));
  return Math.ceil(count / perRow) * (avatarL + ROOM_AROUND_AVATAR) + HOST_BADGE_HEIGHT <= height;
}
