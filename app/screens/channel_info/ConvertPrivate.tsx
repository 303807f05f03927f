/*
 * Offers to turn a public channel into a private one, if the user has the permission for it. A
 * press first asks for confirmation, and only a yes reaches the server. The outcome is told in an
 * alert, and a failure can be retried from there, which repeats the request without asking again.
 * The display name is observed together with the permission because each of the texts about the
 * change names the channel.
 */
import { type IntlShape, useIntl } from 'react-intl';
import { Alert } from 'react-native';
import { combineLatest, of, switchMap } from 'rxjs';
import { convertChannelToPrivate } from '@/actions/remote/channel';
import { OptionItem } from '@/components/option/OptionItem';
import { General, Permissions } from '@/constants';
import { observeChannel } from '@/database/queries/channel';
import { observePermissionForChannel } from '@/database/queries/role';
import { observeCurrentUser } from '@/database/queries/user';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { alertErrorWithFallback } from '@/utils/alerts';
import { askYesOrNo } from './ask_yes_or_no';
import { observeDisplayName } from './observe_display_name';

interface Props {
  channelId: string;
  displayName: string;
  /**
   * False hides the row altogether; it is never shown as disabled.
   */
  canConvert: boolean;
}

function ConvertPrivateView({ channelId, displayName, canConvert }: Props) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  // The guard against double taps covers the opening of the question, so two quick taps don't
  // stack two dialogs.
  const ask = usePreventDoubleTap(() =>
    askYesOrNo(intl, intl.formatMessage(TITLE, { displayName }), {
      question: intl.formatMessage(QUESTION, { displayName }),
      onYes: () => convert(intl, serverUrl, { channelId, displayName }),
    }),
  );
  // When canConvert is false the component returns false, which React draws as nothing.
  return canConvert && <OptionItem type="default" action={ask} icon="lock-outline" label={intl.formatMessage(LABEL)} />;
}

/**
 * The permission is looked up anew whenever the channel or the user changes, and switchMap drops
 * the previous lookup, so a late result for an old pair can't win. The default channel gives false
 * whatever the user's permissions are. In other channels the permission counts as missing unless a
 * role grants it.
 */
export const ConvertPrivate = withObservables(['channelId'], ({ database, channelId }) => ({
  displayName: observeDisplayName(database, channelId),
  canConvert: combineLatest([observeChannel(database, channelId), observeCurrentUser(database)]).pipe(
    switchMap(([channel, user]) =>
      channel?.name === General.DEFAULT_CHANNEL
        ? of(false)
        : observePermissionForChannel(database, channel, {
            user,
            permission: Permissions.CONVERT_PUBLIC_CHANNEL_TO_PRIVATE,
            defaultValue: false,
          }),
    ),
  ),
}))(ConvertPrivateView);

/**
 * Calls itself from the retry button with the same arguments, so the user may try as often as they
 * like. The promise settles once an alert has been put up, not when the user dismisses it.
 */
async function convert(
  intl: IntlShape,
  serverUrl: string,
  { channelId, displayName }: { channelId: string; displayName: string },
): Promise<void> {
  // A failure is read from the result's error field, so the code after this line handles both
  // outcomes.
  const { error } = await convertChannelToPrivate(serverUrl, channelId);
  // The success alert has an empty title and puts its whole text in the message. Returning here
  // keeps the failure alert from following it.
  if (!error) return Alert.alert('', intl.formatMessage(DONE, { displayName }));
  alertErrorWithFallback(intl, error, {
    title: LABEL,
    fallback: FAILED,
    values: { displayName },
    buttons: [
      { text: intl.formatMessage(CLOSE), style: 'cancel' },
      { text: intl.formatMessage(RETRY), onPress: () => convert(intl, serverUrl, { channelId, displayName }) },
    ],
  });
}

/**
 * Used twice: as the row's label and as the title of the failure alert.
 */
const LABEL = { id: t('channel_info.convert_private'), defaultMessage: 'Convert to private channel' };
const TITLE = {
  id: t('channel_info.convert_private_title'),
  defaultMessage: 'Convert {displayName} to a private channel?',
};
/**
 * Names the channel twice, and both places are filled from the one displayName value. The blank
 * lines are part of the text that translations replace.
 */
const QUESTION = {
  id: t('channel_info.convert_private_description'),
  defaultMessage:
    'When you convert {displayName} to a private channel, history and membership are preserved. Publicly shared files remain accessible to anyone with the link. Membership in a private channel is by invitation only.\n\nThe change is permanent and cannot be undone.\n\nAre you sure you want to convert {displayName} to a private channel?',
};
const DONE = {
  id: t('channel_info.convert_private_success'),
  defaultMessage: '{displayName} is now a private channel.',
};
const FAILED = {
  id: t('channel_info.convert_failed'),
  defaultMessage: 'We were unable to convert {displayName} to a private channel.',
};
const CLOSE = { id: t('channel_info.error_close'), defaultMessage: 'Close' };
const RETRY = { id: t('channel_info.alert_retry'), defaultMessage: 'Try Again' };
