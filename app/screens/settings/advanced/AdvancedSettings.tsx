/*
 * Shows how much space a server's downloaded files take and lets the user delete them. The size is
 * measured when the screen mounts and again after a deletion, so the row reports what is on disk
 * and not what was asked for. A press on the row leads to an alert, and the deletion starts from
 * that alert's destructive button. When the developer flag of the configuration is on, a second
 * row opens the component library.
 */
import { useCallback, useEffect, useState } from 'react';
import { type IntlShape, useIntl } from 'react-intl';
import { Alert } from 'react-native';
import { deleteLocalFiles } from '@/actions/local/file';
import { SettingContainer } from '@/components/setting/SettingContainer';
import { SettingOption } from '@/components/setting/SettingOption';
import { SettingSeparator } from '@/components/setting/SettingSeparator';
import { Screens } from '@/constants';
import { observeConfigBooleanValue } from '@/database/queries/config';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { goToScreen } from '@/navigation/navigation';
import { TITLES } from '@/screens/settings/titles';
import { getAllFilesInCachesDirectory } from '@/utils/file/file_cache';
import { getFormattedFileSize } from '@/utils/file/file_size';

const DELETE_FILES = { id: t('settings.advanced.delete_data'), defaultMessage: 'Delete local files' };
const LIBRARY = { id: t('settings.advanced.component_library'), defaultMessage: 'Component library' };

function AdvancedSettingsView({ isDevMode }: { isDevMode: boolean }) {
  const intl = useIntl();
  const { size, deleteFiles } = useFileCache(useServerUrl());
  // Two quick taps would otherwise stack two alerts, each able to start a deletion.
  const askToDelete = usePreventDoubleTap(() => confirmDeletion(intl, deleteFiles));
  return (
    <SettingContainer testID="advanced_settings">
      <SettingOption
        action={askToDelete}
        destructive
        icon="trash-can-outline"
        info={getFormattedFileSize(size)}
        label={intl.formatMessage(DELETE_FILES)}
        type={size > 0 ? 'default' : 'none'}
      />
      <SettingSeparator />
      {isDevMode && (
        <>
          <SettingOption
            action={() => goToScreen(Screens.COMPONENT_LIBRARY, intl.formatMessage(TITLES.componentLibrary))}
            label={intl.formatMessage(LIBRARY)}
            type="default"
          />
          <SettingSeparator />
        </>
      )}
    </SettingContainer>
  );
}

/** The size in bytes of a server's files, and a function that deletes them. */
function useFileCache(serverUrl: string) {
  // Zero until the first measurement is done, so the row begins with type 'none' and changes to
  // 'default' once files are found.
  const [size, setSize] = useState(0);
  // Keeps its identity as long as the server stays the same. The effect below depends on it and
  // would otherwise run after each render.
  const measure = useCallback(async () => {
    const { totalSize = 0 } = await getAllFilesInCachesDirectory(serverUrl);
    setSize(totalSize);
  }, [serverUrl]);
  // The `void` makes the effect return undefined, since React would take a returned promise for a
  // cleanup function.
  useEffect(() => void measure(), [measure]);

  async function deleteFiles() {
    // Must finish before the measurement, which could otherwise still count files that are about
    // to go.
    await deleteLocalFiles(serverUrl);
    await measure(); // also after a failure, which may come after some files are deleted
  }
  return { size, deleteFiles };
}

function confirmDeletion({ formatMessage }: IntlShape, onDelete: () => void) {
  // The text has a line break at both ends. It is trimmed after formatting, so that translated
  // texts lose theirs too.
  const question = formatMessage({
    id: t('settings.advanced.delete_message.confirmation'),
    defaultMessage:
      '\nThis will delete all files downloaded through the app for this server. Please confirm to proceed.\n',
  });
  // Not cancelable, so on Android a tap outside the alert does not dismiss it and the user has to
  // choose a button.
  Alert.alert(
    formatMessage(DELETE_FILES),
    question.trim(),
    [
      { text: formatMessage({ id: t('settings.advanced.cancel'), defaultMessage: 'Cancel' }), style: 'cancel' },
      {
        text: formatMessage({ id: t('settings.advanced.delete'), defaultMessage: 'Delete' }),
        style: 'destructive',
        onPress: onDelete,
      },
    ],
    { cancelable: false },
  );
}

export const AdvancedSettings = withObservables([], ({ database }) => ({
  isDevMode: observeConfigBooleanValue(database, 'EnableDeveloper'),
}))(AdvancedSettingsView);
