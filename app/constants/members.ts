/** @public */
export const Members = {
  /** What can be done with a member of a channel. */
  ManageOptions: {
    REMOVE_USER: 'REMOVE_USER',
    MAKE_CHANNEL_ADMIN: 'MAKE_CHANNEL_ADMIN',
    MAKE_CHANNEL_MEMBER: 'MAKE_CHANNEL_MEMBER',
  },
} as const;
