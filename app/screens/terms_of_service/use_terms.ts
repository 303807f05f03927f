import { useCallback, useEffect, useRef, useState } from 'react';
import { type IntlShape, useIntl } from 'react-intl';
import { Alert } from 'react-native';
import { logout } from '@/actions/remote/logout';
import { fetchTermsOfService, updateTermsOfServiceStatus } from '@/actions/remote/terms';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { dismissOverlay } from '@/navigation/navigation';
import type { ApiTermsOfService } from '@/types/system';

/** The server's terms, and the functions for accepting and declining them. Declining logs the user out. */
export function useTerms(componentId: string, siteName = 'Vorlinde') {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const [isLoading, setLoading] = useState(true);
  const [isAnswering, setAnswering] = useState(false);
  const [terms, setTerms] = useState<ApiTermsOfService>();
  const isShown = useShown();

  const load = useCallback(async () => {
    setLoading(true);
    setTerms((await fetchTermsOfService(serverUrl)).terms);
    setLoading(false);
  }, [serverUrl]);
  useEffect(() => void load(), [load]);

  // The terms stay on screen until the user is logged out, which may take a while.
  const leave = () => {
    setAnswering(true);
    void logout(serverUrl, { intl, logoutOnAlert: true });
  };
  const answer = async (accepted: boolean) => {
    setAnswering(true);
    const { error } = await updateTermsOfServiceStatus(serverUrl, terms?.id ?? '', { accepted });
    if (!isShown.current) return;
    if (error) alertFailure(intl, siteName, { onCancel: leave, onRetry: () => answer(accepted) });
    else if (accepted) void dismissOverlay(componentId);
    else alertDeclined(intl, leave);
  };
  const accept = () => answer(true);
  const decline = () => answer(false);
  return { isLoading, isAnswering, text: terms?.text, load, leave, accept, decline };
}

function useShown() {
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  return isShown;
}

/** Only their buttons close these alerts. Closing them otherwise would log the user out without asking. */
const ONLY_BY_BUTTON = { cancelable: false };

function alertFailure(
  intl: IntlShape,
  title: string,
  { onCancel, onRetry }: Record<'onCancel' | 'onRetry', () => void>,
) {
  const text = {
    id: t('terms_of_service.api_error'),
    defaultMessage: 'Unable to complete the request. If this issue persists, contact your System Administrator.',
  };
  const cancel = { id: t('terms_of_service.alert_cancel'), defaultMessage: 'Cancel' };
  const retry = { id: t('terms_of_service.alert_retry'), defaultMessage: 'Try Again' };
  const buttons = [
    { text: intl.formatMessage(cancel), style: 'cancel', onPress: onCancel } as const,
    { text: intl.formatMessage(retry), onPress: onRetry },
  ];
  Alert.alert(title, intl.formatMessage(text), buttons, ONLY_BY_BUTTON);
}

function alertDeclined(intl: IntlShape, onPress: () => void) {
  const title = {
    id: t('terms_of_service.terms_declined.title'),
    defaultMessage: 'You must accept the terms of service',
  };
  const text = {
    id: t('terms_of_service.terms_declined.text'),
    defaultMessage:
      'You must accept the terms of service to access this server. Please contact your system administrator for more details. You will now be logged out. Log in again to accept the terms of service.',
  };
  const ok = { id: t('terms_of_service.terms_declined.ok'), defaultMessage: 'OK' };
  const buttons = [{ text: intl.formatMessage(ok), onPress }];
  Alert.alert(intl.formatMessage(title), intl.formatMessage(text), buttons, ONLY_BY_BUTTON);
}
