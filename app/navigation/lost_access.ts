/** Alerts for a person who has to leave a channel or team, or can't enter it. */
import type { IntlShape } from 'react-intl';
import { Alert } from 'react-native';
import { ServerErrors } from '@/constants';
import { t } from '@/i18n/messages';
import { type CatalogueText, isErrorWithMessage, isServerError } from '@/utils/server/client_error';

export const alertChannelArchived = (displayName: string, intl: IntlShape) =>
  tell(intl, displayName, {
    title: { id: t('alert.channel_deleted.title'), defaultMessage: 'Archived channel' },
    text: {
      id: t('alert.channel_deleted.description'),
      defaultMessage: 'The channel {displayName} has been archived.',
    },
  });

export const alertChannelRemove = (displayName: string, intl: IntlShape) =>
  tell(intl, displayName, {
    title: { id: t('alert.removed_from_channel.title'), defaultMessage: 'Removed from channel' },
    text: {
      id: t('alert.removed_from_channel.description'),
      defaultMessage: 'You have been removed from channel {displayName}.',
    },
  });

export const alertTeamRemove = (displayName: string, intl: IntlShape) =>
  tell(intl, displayName, {
    title: { id: t('alert.removed_from_team.title'), defaultMessage: 'Removed from team' },
    text: {
      id: t('alert.removed_from_team.description'),
      defaultMessage: 'You have been removed from team {displayName}.',
    },
  });

export function alertTeamAddError(error: unknown, intl: IntlShape) {
  const title = { id: t('join_team.error.title'), defaultMessage: 'Error joining a team' };
  Alert.alert(intl.formatMessage(title), whyNotJoined(error, intl));
}

function whyNotJoined(error: unknown, intl: IntlShape) {
  if (isServerError(error) && error.server_error_id === ServerErrors.TEAM_MEMBERSHIP_DENIAL_ERROR_ID) {
    return intl.formatMessage({
      id: t('join_team.error.group_error'),
      defaultMessage: 'You need to be a member of a linked group to join this team.',
    });
  }
  if (isServerError(error) && isErrorWithMessage(error) && error.message) return error.message;
  return intl.formatMessage({
    id: t('join_team.error.message'),
    defaultMessage: 'There has been an error joining the team',
  });
}

function tell(intl: IntlShape, displayName: string, { title, text }: Record<'title' | 'text', CatalogueText>) {
  const ok = { id: t('mobile.oauth.something_wrong.okButton'), defaultMessage: 'OK' };
  Alert.alert(intl.formatMessage(title), intl.formatMessage(text, { displayName }), [
    { text: intl.formatMessage(ok), style: 'cancel' },
  ]);
}
