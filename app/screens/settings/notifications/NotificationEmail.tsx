/*
 * Lets the user choose how soon e-mails are sent, or that none are, and whether replies in
 * followed threads send them too. What is shown comes from observed values, and a press hands a
 * record of texts to `wish`, so there is no form state here. If the server sends no e-mails, a
 * note takes the place of the choices. The thread switch depends on collapsed threads and on an
 * interval other than never.
 */
import { useIntl } from 'react-intl';
import { wish } from '@/actions/wish/wish';
import { SettingBlock } from '@/components/setting/SettingBlock';
import { SettingContainer } from '@/components/setting/SettingContainer';
import { Preferences } from '@/constants';
import { observeConfigBooleanValue } from '@/database/queries/config';
import { observeIsCRTEnabled } from '@/database/queries/crt';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { type Choice, SettingChoices } from '@/screens/settings/SettingChoices';
import { SettingNote } from '@/screens/settings/SettingNote';
import { SettingSwitch } from '@/screens/settings/SettingSwitch';
import { TITLES } from '@/screens/settings/titles';
import type { UserNotifyProps } from '@/types/user';
import { getEmailIntervalTexts } from '@/utils/user/user';
import { observeEmailInterval, observeNotifyProps } from './notify_state';

interface Props {
  emailInterval: string;
  enableEmailBatching: boolean;
  isCRTEnabled: boolean;
  notifyProps: UserNotifyProps;
  sendEmailNotifications: boolean;
}

const { INTERVAL_FIFTEEN_MINUTES, INTERVAL_HOUR, INTERVAL_IMMEDIATE, INTERVAL_NEVER } = Preferences;
/**
 * The observed interval and the values of the choices are texts, so the number is converted once
 * for the comparisons below. Comparing with the number itself would never match.
 */
const NEVER = String(INTERVAL_NEVER);

const HEADER = { id: t('notification_settings.email.send'), defaultMessage: 'Send email notifications' };
const FOOTER = {
  id: t('notification_settings.email.emailInfo'),
  defaultMessage:
    'Email notifications are sent for mentions and direct messages when you are offline or away for more than 5 minutes.',
};
const DISABLED = {
  id: t('notification_settings.email.emailHelp2'),
  defaultMessage:
    'Email has been disabled by your System Administrator. No notification emails will be sent until it is enabled.',
};

const THREADS_HEADER = { id: t('notification_settings.email.crt.send'), defaultMessage: 'Thread reply notifications' };
const THREADS = {
  id: t('user.settings.notifications.email_threads.description'),
  defaultMessage: "Notify me about all replies to threads I'm following",
};
const THREADS_FOOTER = {
  id: t('notification_settings.email.crt.emailInfo'),
  defaultMessage: "When enabled, any reply to a thread you're following will send an email notification",
};

/**
 * An interval sets two things that have to agree: `email` is 'false' just for never, and the
 * interval itself is stored under the preference's name. Choosing an hour gives 'true' and '3600',
 * choosing never gives 'false' and '0'. Both travel in one call, so neither is changed without the
 * other being asked for.
 */
function NotificationEmailView(props: Props) {
  const { emailInterval, isCRTEnabled, notifyProps, sendEmailNotifications } = props;
  const intl = useIntl();
  const serverUrl = useServerUrl();
  // The record may mix notify props with the interval preference; the caller here doesn't separate
  // them. The result isn't awaited, as the screen redraws from the database.
  const save = (value: Record<string, string>) => void wish(serverUrl, { kind: 'email', value, about: TITLES.email });
  return (
    <SettingContainer testID="email_notification_settings">
      <SettingBlock headerText={HEADER} footerText={FOOTER} disableFooter={!sendEmailNotifications}>
        {sendEmailNotifications ? (
          <SettingChoices
            choices={intervalChoices(props.enableEmailBatching)}
            selected={emailInterval}
            onSelect={(interval) => save({ email: String(interval !== NEVER), [Preferences.EMAIL_INTERVAL]: interval })}
          />
        ) : (
          <SettingNote {...DISABLED} />
        )}
      </SettingBlock>
      {isCRTEnabled && emailInterval !== NEVER && (
        <SettingBlock headerText={THREADS_HEADER} footerText={THREADS_FOOTER}>
          <SettingSwitch
            label={intl.formatMessage(THREADS)}
            isOn={notifyProps.email_threads === 'all'}
            onChange={(isOn) => save({ email_threads: isOn ? 'all' : 'mention' })}
          />
        </SettingBlock>
      )}
    </SettingContainer>
  );
}

/**
 * The order here is the order on the screen. With batching there are up to four choices, without
 * it just immediately and never, because the intervals between them need a server that collects
 * e-mails.
 */
function intervalChoices(batches: boolean): Choice[] {
  const batched = batches ? [INTERVAL_FIFTEEN_MINUTES, INTERVAL_HOUR] : [];
  // flatMap lets an interval without a label drop out by returning an empty list, where map would
  // leave a hole in the choices.
  return [INTERVAL_IMMEDIATE, ...batched, INTERVAL_NEVER].flatMap((seconds) => {
    const label = getEmailIntervalTexts(seconds);
    return label ? { value: String(seconds), label } : [];
  });
}

/**
 * These keys are the props of the view. Since the config is observed too, a change of it redraws
 * the choices while the screen is open.
 */
export const NotificationEmail = withObservables([], ({ database }) => ({
  emailInterval: observeEmailInterval(database),
  enableEmailBatching: observeConfigBooleanValue(database, 'EnableEmailBatching'),
  isCRTEnabled: observeIsCRTEnabled(database),
  notifyProps: observeNotifyProps(database),
  sendEmailNotifications: observeConfigBooleanValue(database, 'SendEmailNotifications'),
}))(NotificationEmailView);
