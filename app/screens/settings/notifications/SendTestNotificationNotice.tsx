/*
 * Offers to send a test notification and links to the troubleshooting docs. The main button goes
 * through a cycle: idle, sending, then sent or error, and back to idle after a pause.
 * `useTestNotification` owns that cycle, and the view only looks up the text and icon for the
 * current state. Servers below version 10.3 get no notice at all.
 */
import { useEffect, useRef, useState } from 'react';
import { type MessageDescriptor, useIntl } from 'react-intl';
import { StyleSheet, View } from 'react-native';
import { sendTestNotification } from '@/actions/remote/notification';
import { SectionNotice } from '@/components/SectionNotice';
import { BuildConfig } from '@/constants/build_config';
import type { GlyphName } from '@/constants/glyphs';
import { observeConfigValue } from '@/database/queries/config';
import { useServerUrl } from '@/hooks/server_context';
import { useExternalLink } from '@/hooks/use_external_link';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { logError } from '@/utils/log';
import { isMinimumServerVersion } from '@/utils/server/version';
import { tryOpenURL } from '@/utils/url/url';

interface Props {
  /**
   * This and `userId` come from the parent, while `telemetryId` is observed in this module.
   */
  serverVersion?: string;
  telemetryId?: string;
  userId: string;
}

type SendState = 'idle' | 'sending' | 'sent' | 'error';

/**
 * How long the button shows the result. Presses are ignored for that time too, as the same timer
 * ends both.
 */
const OUTCOME_MS = 3000;
const DOCS_URL = `${BuildConfig.WebsiteURL}/pl/troubleshoot-notifications`;

const TITLE = {
  id: t('user_settings.notifications.test_notification.title'),
  defaultMessage: 'Troubleshooting notifications',
};
const BODY = {
  id: t('user_settings.notifications.test_notification.body'),
  defaultMessage:
    'Not receiving notifications? Start by sending a test notification to all your devices to check if they’re working as expected. If issues persist, explore ways to solve them with troubleshooting steps.',
};
const DOCS = {
  id: t('user_settings.notifications.test_notification.go_to_docs'),
  defaultMessage: 'Troubleshooting docs',
};

/**
 * Being a full Record, this stops compiling if a state is added without a text. The states without
 * an icon leave `leadingIcon` undefined.
 */
const SEND_BUTTON: Record<SendState, MessageDescriptor & { icon?: GlyphName }> = {
  idle: {
    id: t('user_settings.notifications.test_notification.send_button.send'),
    defaultMessage: 'Send a test notification',
  },
  sending: {
    id: t('user_settings.notifications.test_notification.send_button.sending'),
    defaultMessage: 'Sending a test notification',
  },
  sent: {
    id: t('user_settings.notifications.test_notification.send_button.sent'),
    defaultMessage: 'Test notification sent',
    icon: 'check',
  },
  error: {
    id: t('user_settings.notifications.test_notification.send_button.error'),
    defaultMessage: 'Error sending test notification',
    icon: 'alert-outline',
  },
};

function SendTestNotificationNoticeView({ serverVersion, telemetryId = '', userId }: Props) {
  const { formatMessage } = useIntl();
  const { state, send } = useTestNotification();
  const [docs] = useExternalLink({ userId, telemetryId }, DOCS_URL);
  // This has to stay below the hooks. The version may change between two renders, and React needs
  // the same hooks to run in the same order each time.
  if (!isMinimumServerVersion(serverVersion, 10, 3)) return null;
  // Takes the icon out, so that `formatMessage` gets a plain message descriptor.
  const { icon, ...label } = SEND_BUTTON[state];
  return (
    <View style={styles.foot}>
      <SectionNotice
        primaryButton={{ text: formatMessage(label), leadingIcon: icon, onClick: send }}
        secondaryButton={{ text: formatMessage(DOCS), trailingIcon: 'open-in-new', onClick: () => tryOpenURL(docs) }}
        text={formatMessage(BODY)}
        title={formatMessage(TITLE)}
        type="hint"
      />
    </View>
  );
}

/** Sends a test notification. `send` does nothing until the result of the last one has been shown. */
function useTestNotification() {
  const serverUrl = useServerUrl();
  const [state, setState] = useState<SendState>('idle');
  // A ref, because it changes at once. Two quick presses can both run the `send` of one render,
  // where `state` is still 'idle' for each; the second one finds the ref already true.
  const isBusy = useRef(false);
  useEffect(() => {
    // Only a result starts the timer. While sending, the button waits as long as the request
    // takes.
    if (state !== 'sent' && state !== 'error') return;
    const timer = setTimeout(() => {
      // Released together with the return to 'idle', so the button accepts a press again when it
      // offers to send.
      isBusy.current = false;
      setState('idle');
    }, OUTCOME_MS);
    // Stops the timer if the notice is unmounted while it still shows a result.
    return () => clearTimeout(timer);
  }, [state]);

  async function send() {
    if (isBusy.current) return;
    isBusy.current = true;
    setState('sending');
    // The action hands back a failure as `error` in its result, which decides between the two
    // outcomes. The details go to the log, and the button shows just the general text.
    const { error } = await sendTestNotification(serverUrl);
    if (error) logError('error on sendTestNotification', error);
    setState(error ? 'error' : 'sent');
  }
  return { state, send };
}

/**
 * The automatic margin takes up any spare height in the parent, which pushes the notice to the
 * bottom below a short list.
 */
const styles = StyleSheet.create({ foot: { marginTop: 'auto', padding: 16 } });

export const SendTestNotificationNotice = withObservables([], ({ database }) => ({
  telemetryId: observeConfigValue(database, 'TelemetryId'),
}))(SendTestNotificationNoticeView);
