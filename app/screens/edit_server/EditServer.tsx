/*
 * Lets the user rename a server in a modal and keeps an unfinished name for later. The field
 * starts with the text left behind, if there is some, and otherwise with the stored name. Saving
 * first looks for another server of that name, then writes to the database and closes the modal. A
 * failure at either step leaves the form open with a message under the field.
 */
import { useState } from 'react';
import { useIntl } from 'react-intl';
import { StyleSheet } from 'react-native';
import { FloatingTextInput } from '@/components/form/FloatingTextInput';
import { FormattedText } from '@/components/formatted/FormattedText';
import { SignInFrame } from '@/components/sign_in/SignInFrame';
import { SignInHeading } from '@/components/sign_in/SignInHeading';
import { SubmitButton } from '@/components/sign_in/SubmitButton';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { ServersModel } from '@/database/models/server';
import { getServerByDisplayName } from '@/database/queries/app/servers';
import { useModalClosing } from '@/hooks/use_modal_closing';
import { useSubmit } from '@/hooks/use_submit';
import { useUnsavedForm, useValuesLeftBehind } from '@/hooks/use_unsaved_form';
import { t } from '@/i18n/messages';
import { dismissModal } from '@/navigation/navigation';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { logError } from '@/utils/log';
import { getErrorMessage } from '@/utils/server/client_error';
import { changeOpacity } from '@/utils/theme/color';
import { removeProtocol, stripTrailingSlashes } from '@/utils/url/url';

interface Props {
  componentId: string;
  closeButtonId: string;
  server: ServersModel;
}

/** Changes the name under which this device lists a server. */
export function EditServer({ componentId, closeButtonId, server }: Props) {
  const intl = useIntl();
  const theme = useTheme();
  // The URL makes the key differ for each server, so a name left behind for one doesn't turn up in
  // the form of another.
  const form = `server name ${server.url}`;
  const leftBehind = useValuesLeftBehind(form);
  // What was left behind counts only if it is a string. It serves as the initial state alone, so
  // later renders keep what the user types.
  const [name, setName] = useState(typeof leftBehind === 'string' ? leftBehind : server.displayName);
  // A name equal to the stored one is passed as undefined, as there is nothing unsaved then.
  const unsaved = useUnsavedForm(componentId, form, name === server.displayName ? undefined : name);
  const [error, setError] = useState('');
  const [isTaken, setTaken] = useState(false);
  // With 'Harbour' stored, both 'Harbour' and a name of spaces are blocked, while 'HARBOUR' is
  // allowed. `isTaken` blocks until the text changes, but an error in storing doesn't, so that
  // save can be tried again.
  const isBlocked = !name.trim() || name === server.displayName || isTaken;
  // Serves the close button as well as a successful save. Both drop the kept text, unlike an
  // unmount that doesn't go through here.
  const close = () => {
    unsaved.discard();
    return dismissModal({ componentId });
  };
  useModalClosing({ componentId, closeButtonId }, close);

  const save = async () => {
    setError('');
    const other = await getServerByDisplayName(name);
    // The lookup may return the edited server itself, for instance when only the case changes, and
    // that is no conflict. A server without a `lastActiveAt` doesn't hold its name either.
    if (other?.lastActiveAt && other.url !== server.url) {
      setTaken(true);
      setError(intl.formatMessage(NAME_TAKEN));
      return;
    }
    try {
      // Closing comes after the update and within the same `try`: if storing fails, the modal and
      // the typed text remain, and if closing fails, that shows as an error too.
      await DatabaseManagerSingleton.updateServerDisplayName(server.url, name);
      await close();
    } catch (failure) {
      logError('error on renaming a server', failure);
      setError(getErrorMessage(failure, intl));
    }
  };
  const { isBusy, submit } = useSubmit(save, [name]);
  return (
    <SignInFrame componentId={componentId} gutter={20} isOpenToCapture={false} enters={false}>
      <SignInHeading title={TITLE} text={DESCRIPTION} />
      <FloatingTextInput
        autoCapitalize="none"
        autoCorrect={false}
        error={error}
        label={intl.formatMessage(DISPLAY_NAME)}
        onChangeText={(text) => {
          // The message and the verdict belong to the previous text, so both are cleared with
          // every edit. This also brings back the help line, which is hidden while there is an
          // error.
          setName(text);
          setError('');
          setTaken(false);
        }}
        onSubmitEditing={() => !isBlocked && submit()}
        returnKeyType="done"
        spellCheck={false}
        testID="edit_server_form.server_display_name.input"
        theme={theme}
        value={name}
      />
      {!error && (
        <FormattedText
          id={t('edit_server.display_help')}
          defaultMessage="Server: {url}"
          values={{ url: removeProtocol(stripTrailingSlashes(server.url)) }}
          style={[styles.help, { color: changeOpacity(theme.centerChannelColor, 0.64) }]}
        />
      )}
      <SubmitButton
        disabled={isBlocked}
        isBusy={isBusy}
        onPress={submit}
        style={styles.button}
        testID="edit_server_form.save.button"
        text={intl.formatMessage(isBusy ? SAVING : SAVE)}
      />
    </SignInFrame>
  );
}

const TITLE = { id: t('edit_server.title'), defaultMessage: 'Edit server name' };
const DESCRIPTION = { id: t('edit_server.description'), defaultMessage: 'Specify a display name for this server' };
const DISPLAY_NAME = {
  id: t('mobile.components.select_server_view.displayName'),
  defaultMessage: 'Display Name',
};
const NAME_TAKEN = {
  id: t('mobile.server_name.exists'),
  defaultMessage: 'You are using this name for another server.',
};
const SAVE = { id: t('edit_server.save'), defaultMessage: 'Save' };
const SAVING = { id: t('edit_server.saving'), defaultMessage: 'Saving' };

const styles = StyleSheet.create({
  help: { ...typography('Body', 75), marginTop: 8 },
  button: { marginTop: 32 },
});
