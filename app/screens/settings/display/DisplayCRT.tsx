/*
 * Lets the user turn collapsed reply threads on or off. The switch edits a local copy, and leaving
 * the screen hands a changed choice to a save that can outlive the view. If the server refuses, an
 * alert offers another try for as long as the user wants one. Once the choice is accepted, the app
 * is told to load its data anew.
 */
import { useState } from 'react';
import { type IntlShape, useIntl } from 'react-intl';
import { Alert } from 'react-native';
import { handleCRTToggled, saveChoiceOfThreads } from '@/actions/remote/crt';
import { isRefusedSession } from '@/actions/remote/logout';
import { SettingBlock } from '@/components/setting/SettingBlock';
import { SettingContainer } from '@/components/setting/SettingContainer';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { observeIsCRTEnabled } from '@/database/queries/crt';
import { observeCurrentUserId } from '@/database/queries/system';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { useSaveOnLeaving } from '@/screens/settings/leaving';
import { SettingSwitch } from '@/screens/settings/SettingSwitch';
import { TITLES } from '@/screens/settings/titles';

interface Props {
  currentUserId: string;
  isCRTEnabled: boolean;
}

const LABEL = { id: t('settings_display.crt.label'), defaultMessage: 'Collapsed Reply Threads' };
const FOOTER = {
  id: t('settings_display.crt.desc'),
  defaultMessage:
    'When enabled, reply messages are not shown in the channel and you\'ll be notified about threads you\'re following in the "Threads" view.',
};

function DisplayCRTView({ currentUserId, isCRTEnabled }: Props) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  // The stored value is just the starting point, so a later change of `isCRTEnabled` does not move
  // the switch.
  const [isOn, setOn] = useState(isCRTEnabled);
  // On leaving, since all data is then loaded again.
  useSaveOnLeaving(isOn, {
    stored: isCRTEnabled,
    save: () => switchCollapsedThreads(serverUrl, intl, { userId: currentUserId, isOn }),
  });
  return (
    <SettingContainer testID="crt_display_settings">
      <SettingBlock footerText={FOOTER}>
        <SettingSwitch label={intl.formatMessage(LABEL)} isOn={isOn} onChange={setOn} />
      </SettingBlock>
    </SettingContainer>
  );
}

/**
 * Repeats the save until it succeeds, the user gives up or the session is over. For example, a
 * refusal, a press on Try Again and a success make two saves and one reload.
 */
async function switchCollapsedThreads(serverUrl: string, intl: IntlShape, choice: { userId: string; isOn: boolean }) {
  const save = async () => (await saveChoiceOfThreads(serverUrl, choice)).error;
  for (let error = await save(); error; error = await save()) {
    // Checked after each failure, because the user may have logged out or the server may have been
    // removed in the meantime. Another try would be pointless then, so no alert is shown.
    const isSessionOver = isRefusedSession(error) || !DatabaseManagerSingleton.serverDatabases[serverUrl];
    if (isSessionOver || !(await wantsAnotherTry(intl))) return;
  }
  // Reached only after an accepted save; the other ways out of the loop return from the function.
  await handleCRTToggled(serverUrl);
}

/**
 * Turns the alert's buttons into a promise that the loop can await. Each button has to resolve it,
 * or the loop would stay suspended.
 */
const wantsAnotherTry = ({ formatMessage }: IntlShape) =>
  new Promise<boolean>((resolve) => {
    Alert.alert(formatMessage(TITLES.crt), formatMessage(FAILURE), [
      { text: formatMessage(CANCEL), style: 'cancel', onPress: () => resolve(false) },
      { text: formatMessage(RETRY), onPress: () => resolve(true) },
    ]);
  });

/**
 * These constants may follow the function that reads them, since an alert opens long after the
 * module has been evaluated.
 */
const FAILURE = {
  id: t('terms_of_service.api_error'),
  defaultMessage: 'Unable to complete the request. If this issue persists, contact your System Administrator.',
};
const CANCEL = { id: t('terms_of_service.alert_cancel'), defaultMessage: 'Cancel' };
const RETRY = { id: t('terms_of_service.alert_retry'), defaultMessage: 'Try Again' };

export const DisplayCRT = withObservables([], ({ database }) => ({
  currentUserId: observeCurrentUserId(database),
  isCRTEnabled: observeIsCRTEnabled(database),
}))(DisplayCRTView);
