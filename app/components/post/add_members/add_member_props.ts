import { fieldsOf, isStringArray } from '@/utils/values';

/** The people whom a post mentioned and who aren't in its channel. */
export interface MissingMembers {
  userIds: string[];
  /** In the order of the ids. */
  usernames: string[];
  /** Of those who can't be added, since they are in none of the groups that the channel is bound to. */
  outOfGroupsUsernames: string[];
}

/** Nothing unless the post holds a sound offer to add people. Older servers have other names for the lists. */
export function readAddMemberProps(props: unknown): MissingMembers | undefined {
  const offer = fieldsOf(fieldsOf(props).add_channel_member);
  const userIds = offer.not_in_channel_user_ids ?? offer.user_ids ?? [];
  const usernames = offer.not_in_channel_usernames ?? offer.usernames ?? [];
  const outOfGroupsUsernames = offer.not_in_groups_usernames ?? [];
  if (!offer.post_id || typeof offer.post_id !== 'string') return undefined;
  if (!isStringArray(userIds) || !isStringArray(usernames) || !isStringArray(outOfGroupsUsernames)) return undefined;
  return { userIds, usernames, outOfGroupsUsernames };
}
