export const avatarL = 96;
export const avatarM = 72;
export const usernameL = 110;
export const usernameM = 92;

/** On each side of a card's name. */
export const CARD_PADDING = 10;

/** Halo, name and padding. */
const ROOM_AROUND_AVATAR = 60;
const HOST_BADGE_HEIGHT = 22;

export interface Size {
  width: number;
  height: number;
}

/** Whether that many cards with large avatars are seen without scrolling. */
export function largeCardsFit(count: number, { width, height }: Size): boolean {
  const perRow = Math.floor(width / (usernameL + 2 * CARD_PADDING));
  return Math.ceil(count / perRow) * (avatarL + ROOM_AROUND_AVATAR) + HOST_BADGE_HEIGHT <= height;
}
