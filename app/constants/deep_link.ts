export const DeepLink = {
  Channel: 'channel',
  DirectMessage: 'dm',
  GroupMessage: 'gm',
  Invalid: 'invalid',
  Permalink: 'permalink',
  /** Not a kind of link but a team's name in one: it opens in the user's current team. */
  Redirect: '_redirect',
  Server: 'server',
} as const;
