export const DeepLink = {
  Channel: 'channel',
  DirectMessage: 'dm',
  GroupMessage: 'gm',
  Invalid: 'invalid',
  Permalink: 'permalink',
  /** Not a kind of link: it stands in place of a link's team name, and means the user's current team. */
  Redirect: '_redirect',
  Server: 'server',
} as const;
