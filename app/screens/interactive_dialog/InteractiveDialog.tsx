import { useMemo, useState } from 'react';
import { useIntl } from 'react-intl';
import { StyleSheet } from 'react-native';
import { submitInteractiveDialog } from '@/actions/remote/integration';
import { ErrorTextComponent } from '@/components/form/ErrorTextComponent';
import { FormFrame } from '@/components/form/FormFrame';
import { explainRefusal, type FormErrors, findFieldErrors } from '@/components/form/form_errors';
import { useCloseButton, useFormModal, useSubmitButton } from '@/components/form/use_form_modal';
import { useServerUrl } from '@/hooks/server_context';
import { useValuesLeftBehind } from '@/hooks/use_unsaved_form';
import { typography } from '@/theme/typography';
import type { ApiDialogPlace, InteractiveDialogConfig } from '@/types/integration';
import { getOutcomeMessage } from '@/utils/server/client_error';
import { ensureString, fieldsOf, readTexts, secureGetFromRecord } from '@/utils/values';
import { DialogElement } from './DialogElement';
import {
  type DialogValue,
  initValues,
  isDrawn,
  readElements,
  readValues,
  toSubmission,
  withoutPasswords,
  withoutUnseen,
} from './dialog_values';

interface Props {
  componentId: string;
  config: InteractiveDialogConfig;
  /** Where the dialog was asked for. Its answer belongs there, wherever the user is by now. */
  place: ApiDialogPlace;
}

/** The dialog that an integration opens after a slash command or a press on one of its cards. */
export function InteractiveDialog({ componentId, config, place }: Props) {
  const { elements, entered, errors, values, ...dialog } = useDialog(componentId, config, place);
  const { cancel, change, isSubmitting, submit } = dialog;
  useCloseButton(componentId, { ...CLOSE_BUTTON, onPress: cancel });
  const label = ensureString(config.dialog.submit_label);
  useSubmitButton(componentId, { ...SUBMIT_BUTTON, enabled: !isSubmitting, label, onPress: submit });
  return (
    <FormFrame
      componentId={componentId}
      errors={errors}
      fields={elements}
      introduction={ensureString(config.dialog.introduction_text)}
      renderField={(element, errorText) => (
        <DialogElement
          element={element}
          errorText={errorText}
          onChange={change}
          teamId={place.team_id}
          value={secureGetFromRecord(values, element.name)}
        />
      )}
      renderTopError={(text) => (
        <ErrorTextComponent error={text} testID="interactive_dialog.error.text" textStyle={styles.error} />
      )}
      testID="interactive_dialog.screen"
      values={entered}
    />
  );
}

const CLOSE_BUTTON = { id: 'close-interactive-dialog', testID: 'close.more_direct_messages.button' };
const SUBMIT_BUTTON = { id: 'submit-interactive-dialog', testID: 'interactive_dialog.submit.button' };

function useDialog(componentId: string, { url, dialog }: InteractiveDialogConfig, place: ApiDialogPlace) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const { channel_id, team_id, root_id } = place;
  const about = { url, callback_id: dialog.callback_id, state: dialog.state, channel_id, team_id, root_id };
  const form = `dialog ${JSON.stringify(about)}`;
  const leftBehind = useValuesLeftBehind(form);
  const all = useMemo(() => readElements(dialog.elements), [dialog]);
  const elements = all.filter(isDrawn);
  const [entered, setEntered] = useState(() => withoutUnseen(all, withoutPasswords(elements, readValues(leftBehind))));
  const values = { ...initValues(all), ...entered };
  const [errors, setErrors] = useState<FormErrors>({});
  const modal = useFormModal(componentId, form, withoutPasswords(elements, entered));
  const { close, isOpen, isSubmitting, save, submitOnce } = modal;

  async function send() {
    const submission = toSubmission(elements, values);
    const fields = findFieldErrors(elements, submission, intl);
    setErrors(fields ? { fields } : {});
    if (fields) return;
    const { error: refusal } = await save(async () => {
      const { data, error } = await submitInteractiveDialog(serverUrl, { ...about, submission });
      const refusal = error ? { top: getOutcomeMessage(error, intl) } : readRefusal(data);
      return { error: refusal, reason: refusal?.top };
    });
    if (refusal) setErrors(explainRefusal(refusal, elements, intl));
    else await close();
  }

  function cancel() {
    if (dialog.notify_on_cancel && isOpen()) void submitInteractiveDialog(serverUrl, { ...about, cancelled: true });
    void close();
  }

  const change = (name: string, value: DialogValue) => setEntered((last) => ({ ...last, [name]: value }));
  return { cancel, change, elements, entered, errors, isSubmitting, submit: () => submitOnce(send), values };
}

/** Reads why the integration refuses the submission. Undefined if it accepts it. */
function readRefusal(answer: unknown): FormErrors | undefined {
  const { error, errors } = fieldsOf(answer);
  if (!error && !Object.keys(fieldsOf(errors)).length) return undefined;
  return { top: ensureString(error), fields: readTexts(errors) };
}

const styles = StyleSheet.create({
  error: { ...typography('Body', 100, 'SemiBold'), marginBottom: 0, marginTop: 0 },
});
