/** Which parts of a profile the sheet shows, and how high it is. */
import { knownTimeZone } from '@platform/text/time_zone';
import { OPTIONS_HEIGHT } from '@/components/option/OptionBox';
import { HEADER_TEXT_HEIGHT } from '@/components/user/UserProfileTitle';
import { Screens } from '@/constants';
import type { UserModel } from '@/database/models/user';
import type { UserCustomStatus } from '@/types/user';
import { bottomSheetSnapPoint } from '@/utils/device';
import { getLiveCustomStatus, getUserTimezone } from '@/utils/user/user';

export interface ProfileFacts {
  user?: UserModel;
  /** The screen on which the user was pressed. */
  location: string;
  manageMode?: boolean;
  userIconOverride?: string;
  usernameOverride?: string;
  isDirectMessage: boolean;
  isCustomStatusEnabled: boolean;
  rights: { canManageAndRemoveMembers: boolean; canChangeMemberRoles: boolean };
}

/** Parts that are undefined or empty aren't shown. */
export interface ProfileParts {
  /** The buttons above the details. "all" includes the one that mentions the user. */
  options?: 'all' | 'message';
  customStatus?: UserCustomStatus;
  nickname?: string;
  position?: string;
  timezone?: string;
}

export function partsOfProfile({ user, location, ...facts }: ProfileFacts): ProfileParts {
  if (!user || facts.manageMode) return {};
  const isInConversation = location === Screens.CHANNEL || location === Screens.THREAD;
  const hasOverride = Boolean(facts.userIconOverride || facts.usernameOverride);
  const hasOptions = !hasOverride && !(facts.isDirectMessage && isInConversation);
  const options = isInConversation && !user.isBot ? 'all' : 'message';
  const { nickname, position } = user;
  return {
    ...(hasOptions && { options }),
    ...(facts.isCustomStatusEnabled && !user.isBot && { customStatus: getLiveCustomStatus(user) }),
    ...(!hasOverride && !user.isBot && { nickname, position, timezone: knownTimeZoneOf(user) }),
  };
}

/** The user's time zone, unless the browser doesn't know it and so can't tell the time there. */
function knownTimeZoneOf(user: UserModel) {
  const zone = getUserTimezone(user);
  return knownTimeZone(zone) === zone ? zone : undefined;
}

export const DIVIDER_MARGIN = 8;

const TITLE_HEIGHT = 118;
const DETAIL_HEIGHT = 58;
const BUTTON_HEIGHT = 68;
const TAIL = 60;

/** Custom attributes don't add to the height, since they are scrolled to. */
export function restingHeight({ options, ...details }: ProfileParts, facts: ProfileFacts, bottomInset: number) {
  const common = bottomSheetSnapPoint(Object.values(details).filter(Boolean).length, DETAIL_HEIGHT) + TITLE_HEIGHT;
  if (facts.manageMode) {
    const rows = Object.values(facts.rights).filter(Boolean).length;
    return common + HEADER_TEXT_HEIGHT + 2 * DIVIDER_MARGIN + rows * BUTTON_HEIGHT;
  }
  const optionsHeight = options ? { all: OPTIONS_HEIGHT + 20, message: BUTTON_HEIGHT }[options] : 0;
  return common + optionsHeight + TAIL - bottomInset;
}
