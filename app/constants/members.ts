export const Members = {
  ManageOptions: {
    REMOVE_USER: 'REMOVE_USER',
    MAKE_CHANNEL_ADMIN: 'MAKE_CHANNEL_ADMIN',
    MAKE_CHANNEL_MEMBER: 'MAKE_CHANNEL_MEMBER',
  },
} as const;
