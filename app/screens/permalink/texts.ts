import type { JoinPrompt } from '@/actions/remote/permalink';
import { t } from '@/i18n/messages';

export function textsOfPrompt({ isPrivate, joinedTeamName }: JoinPrompt) {
  if (joinedTeamName === undefined) return isPrivate ? PRIVATE_CHANNEL : PUBLIC_CHANNEL;
  return isPrivate ? PRIVATE_CHANNEL_AND_TEAM : PUBLIC_CHANNEL_AND_TEAM;
}

export const CANCEL = { id: t('permalink.error.cancel'), defaultMessage: 'Cancel' };

export const OKAY = { id: t('permalink.error.okay'), defaultMessage: 'Okay' };

const PUBLIC_CHANNEL = {
  title: { id: t('permalink.error.public_channel.title'), defaultMessage: 'Join channel' },
  text: {
    id: t('permalink.error.public_channel.text'),
    defaultMessage:
      'The message you are trying to view is in a channel you don’t belong to. Do you want to join **{channelName}** to view it?',
  },
  button: { id: t('permalink.error.public_channel.button'), defaultMessage: 'Join channel' },
};

const PUBLIC_CHANNEL_AND_TEAM = {
  title: { id: t('permalink.error.public_channel_and_team.title'), defaultMessage: 'Join channel and team' },
  text: {
    id: t('permalink.error.public_channel_and_team.text'),
    defaultMessage:
      'The message you are trying to view is in a channel you don’t belong and a team you are not a member of. Do you want to join **{channelName}** and the **{teamName}** team to view it?',
  },
  button: { id: t('permalink.error.public_channel_and_team.button'), defaultMessage: 'Join channel and team' },
};

const PRIVATE_CHANNEL = {
  title: { id: t('permalink.error.private_channel.title'), defaultMessage: 'Join private channel' },
  text: {
    id: t('permalink.error.private_channel.text'),
    defaultMessage:
      'The message you are trying to view is in a private channel you have not been invited to, but you have access as an admin. Do you still want to join **{channelName}**?',
  },
  button: { id: t('permalink.error.private_channel.button'), defaultMessage: 'Join channel' },
};

const PRIVATE_CHANNEL_AND_TEAM = {
  title: { id: t('permalink.error.private_channel_and_team.title'), defaultMessage: 'Join private channel and team' },
  text: {
    id: t('permalink.error.private_channel_and_team.text'),
    defaultMessage:
      'The message you are trying to view is in a private channel in a team you are not a member of. You have access as an admin. Do you want to join **{channelName}** and the **{teamName}** team to view it?',
  },
  button: { id: t('permalink.error.private_channel_and_team.button'), defaultMessage: 'Join channel and team' },
};
