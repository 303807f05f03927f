/** Values of `server_error_id` that the app handles specially. */
export const ServerErrors = {
  DELETED_ROOT_POST_ERROR: 'api.post.create_post.root_id.app_error',
  TOWN_SQUARE_READ_ONLY_ERROR: 'api.post.create_post.town_square_read_only',
  PLUGIN_DISMISSED_POST_ERROR: 'plugin.message_will_be_posted.dismiss_post',
  SEND_EMAIL_WITH_DEFAULTS_ERROR: 'api.team.invite_members.unable_to_send_email_with_defaults.app_error',
  TEAM_MEMBERSHIP_DENIAL_ERROR_ID: 'api.team.add_members.user_denied',
  DUPLICATE_CHANNEL_NAME: 'store.sql_channel.save_channel.exists.app_error',
} as const;
