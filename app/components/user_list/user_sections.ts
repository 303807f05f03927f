import type { IntlShape } from 'react-intl';
import { t } from '@/i18n/messages';
import type { ApiUser } from '@/types/user';

export interface ListedUser extends ApiUser {
  /** Whether the user is an admin of the channel. */
  scheme_admin?: boolean;
}

export interface ListedMembership {
  user_id: string;
  scheme_admin?: boolean;
}

interface UserSection {
  /** The title of the section. */
  id: string;
  first: boolean;
  data: ListedUser[];
}

const ADMINS = { id: t('mobile.manage_members.section_title_admins'), defaultMessage: 'CHANNEL ADMINS' };
const MEMBERS = { id: t('mobile.manage_members.section_title_members'), defaultMessage: 'MEMBERS' };

/** Removes duplicates. Users without a membership are kept. */
export function createProfiles(
  profiles: readonly ListedUser[],
  memberships: readonly ListedMembership[] = [],
): ListedUser[] {
  const users = new Map(profiles.map((user) => [user.id, user]));
  for (const { user_id, scheme_admin } of memberships) {
    const user = users.get(user_id);
    if (user) users.set(user_id, { ...user, scheme_admin });
  }
  return [...users.values()];
}

/**
 * Divides users into admins and members. Those without a membership are left out. If there are no memberships at all,
 * the sections are the first letters of the usernames.
 */
export function createProfilesSections(
  { formatMessage }: IntlShape,
  profiles: readonly ListedUser[],
  memberships: readonly ListedMembership[] = [],
): UserSection[] {
  const users = createProfiles(profiles, memberships);
  const groups = memberships.length ? groupByRole(users, memberships, formatMessage) : groupByLetter(users);
  return groups.filter(([, data]) => data.length).map(([id, data], index) => ({ id, first: index === 0, data }));
}

type Groups = [title: string, users: ListedUser[]][];

function groupByLetter(users: readonly ListedUser[]): Groups {
  const groups = new Map<string, ListedUser[]>();
  for (const user of users) {
    const letter = user.username.charAt(0).toUpperCase();
    const group = groups.get(letter);
    if (group) group.push(user);
    else groups.set(letter, [user]);
  }
  return [...groups];
}

function groupByRole(
  users: readonly ListedUser[],
  memberships: readonly ListedMembership[],
  formatMessage: IntlShape['formatMessage'],
): Groups {
  const ids = new Set(memberships.map(({ user_id }) => user_id));
  const members = users.filter(({ id }) => ids.has(id));
  return [
    [formatMessage(ADMINS), members.filter(({ scheme_admin }) => scheme_admin)],
    [formatMessage(MEMBERS), members.filter(({ scheme_admin }) => !scheme_admin)],
  ];
}
