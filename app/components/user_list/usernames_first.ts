import type { ApiUser } from '@/types/user';

/** A `createFilter` for `ServerUserList` that keeps everybody, and puts usernames that begin with the term first. */
export const usernamesFirst = (exactMatches: ApiUser[], term: string) => (user: ApiUser) => {
  if (!user.username.startsWith(term)) return true;
  exactMatches.push(user);
  return false;
};
