/*
 * Guards an action behind a question to the server, asked anew at each press. There are three
 * outcomes: the action runs, an alert says that calls aren't enabled, or an alert reports that the
 * request failed. Only a real answer changes the label.
 */
import { useState } from 'react';
import { type IntlShape, useIntl } from 'react-intl';
import { Alert } from 'react-native';
import { attempt } from '@/actions/attempt';
import { CALL } from '@/calls/utils/texts';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { alertErrorWithFallback } from '@/utils/alerts';
import { UNREACHABLE } from '@/utils/server/client_error';

/**
 * Returns a function that runs `action` if the server has the calls plugin. `postfix` belongs at the end of the
 * button's label: it is " (Not available)" after the plugin wasn't found, and otherwise empty.
 */
export function useTryCallsFunction<Values extends unknown[]>(
  action: (...values: Values) => unknown,
): [tryAction: (...values: Values) => Promise<void>, postfix: string] {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  // Starts as true, so the label carries no postfix before the first press.
  const [isAvailable, setIsAvailable] = useState(true);

  async function tryAction(...values: Values) {
    const { error, isEnabled } = await askForPlugin(serverUrl);
    // Leaves before `setIsAvailable`: a failed request says nothing about the plug-in, so the
    // label keeps what the last answer gave it.
    if (error) return alertErrorWithFallback(intl, error, { title: CALL, fallback: UNREACHABLE });
    setIsAvailable(isEnabled);
    if (isEnabled) await action(...values);
    else alertNotAvailable(intl);
  }

  const notAvailable = { id: t('mobile.calls_not_available_option'), defaultMessage: '(Not available)' };
  // The space in front lets callers append the postfix directly to a label.
  return [tryAction, isAvailable ? '' : ` ${intl.formatMessage(notAvailable)}`];
}

/**
 * Gives either an `error` or `isEnabled`, so callers must look at the error first.
 */
const askForPlugin = (serverUrl: string) =>
  attempt('error on getEnabled', serverUrl, async ({ client }) => ({ isEnabled: await client.getEnabled() }));

function alertNotAvailable({ formatMessage }: IntlShape) {
  Alert.alert(
    formatMessage({ id: t('mobile.calls_not_available_title'), defaultMessage: 'Calls is not enabled' }),
    formatMessage({
      id: t('mobile.calls_not_available_msg'),
      defaultMessage: 'Please contact your System Admin to enable the feature.',
    }),
    [{ text: formatMessage({ id: t('mobile.calls_ok'), defaultMessage: 'OK' }), style: 'cancel' }],
  );
}
