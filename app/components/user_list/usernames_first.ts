import type { ApiUser } from '@/types/user';

/** A `createFilter` for `ServerUserList` that moves users to the top whose username begins with the term. */
export const usernamesFirst = (exactMatches: ApiUser[], term: string) => (user: ApiUser) => {
  if (!user.username.startsWith(term)) return true;
  exactMatches.push(user);
  return false;
};
