import { fieldsOf, isStringArray } from '@/utils/values';

/** People whom a post has mentioned and who aren't in its channel. */
export interface MissingMembers {
  userIds: string[];
  /** The usernames in the same order as `userIds`. */
  usernames: string[];
  /** People who can't be added, because only members of certain groups may join the channel. */
  outOfGroupsUsernames: string[];
}

/**
 * Reads the offer to add people from a post's props. Returns undefined if there is none or it is invalid. Older servers
 * use other names for the lists.
 */
export function readAddMemberProps(props: unknown): MissingMembers | undefined {
  const offer = fieldsOf(fieldsOf(props).add_channel_member);
  const userIds = offer.not_in_channel_user_ids ?? offer.user_ids ?? [];
  const usernames = offer.not_in_channel_usernames ?? offer.usernames ?? [];
  const outOfGroupsUsernames = offer.not_in_groups_usernames ?? [];
  if (!offer.post_id || typeof offer.post_id !== 'string') return undefined;
  if (!isStringArray(userIds) || !isStringArray(usernames) || !isStringArray(outOfGroupsUsernames)) return undefined;
  return { userIds, usernames, outOfGroupsUsernames };
}

/** The post's props, with the offer reduced to these people. */
export const offerOnly = (props: unknown, { userIds, usernames }: Pick<MissingMembers, 'userIds' | 'usernames'>) => ({
  ...fieldsOf(props),
  add_channel_member: {
    ...fieldsOf(fieldsOf(props).add_channel_member),
    not_in_channel_user_ids: userIds,
    not_in_channel_usernames: usernames,
  },
});
