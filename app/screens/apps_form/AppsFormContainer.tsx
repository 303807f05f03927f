/*
 * Connects the state of an app's form with the modal that shows it. AppFormState holds the form,
 * its values and its errors, and each change of its snapshot draws the component again. A press in
 * the form or in the top bar goes through submitOnce to the state, and only an answer that ends
 * the form reaches `finish`, which reports it and closes the modal.
 */
import { useState, useSyncExternalStore } from 'react';
import { useIntl } from 'react-intl';
import { handleGotoLocation } from '@/actions/remote/command';
import { useCloseButton, useFormModal, useSubmitButton } from '@/components/form/use_form_modal';
import { AppCallResponseTypes } from '@/constants/apps';
import { useServerUrl } from '@/hooks/server_context';
import type { AppFormProps } from '@/navigation/navigation';
import type { AppCallResponse, AppForm } from '@/types/app';
import { AppsFormComponent } from './AppsFormComponent';
import { AppFormState } from './app_form_state';
import { submitButtonsOf } from './form_fields';

interface Props extends AppFormProps {
  componentId: string;
  form: AppForm;
}

const { NAVIGATE, OK } = AppCallResponseTypes;
const CLOSE_BUTTON = { id: 'close-app-form', testID: 'close.app_form.button' };
const SUBMIT_BUTTON = { id: 'submit-app-form', testID: 'app_form.submit.button' };

/** Shows a form of an app, and the forms that the app returns in answer to it. */
export function AppsFormContainer({ componentId, context, form: firstForm, onSuccess }: Props) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  // The state is made in an initializer, not on every render, because its constructor may already
  // send a refresh request. A later change of the props doesn't reach it.
  const [state] = useState(() => new AppFormState(firstForm, context, { serverUrl, intl }));
  const { entered, step, ...shown } = useSyncExternalStore(state.subscribe, state.getSnapshot);
  const { close, isOpen, isSubmitting, save, submitOnce } = useFormModal(componentId, state.name, entered);

  async function finish(answer: AppCallResponse) {
    const { type, text, navigate_to_url: url } = answer;
    // This must be read before `close` ends the form. A link is followed only if the form was
    // still open when the answer came.
    const isAwaited = isOpen();
    if (type === OK && text) void onSuccess(answer, text);
    await close();
    if (type === NAVIGATE && url && isAwaited) await handleGotoLocation(serverUrl, intl, url);
  }

  const submit = (button?: string) =>
    submitOnce(async () => {
      const answer = await state.submit(button, save);
      if (answer) await finish(answer);
    });

  const isShown = !submitButtonsOf(shown.form).length;
  useCloseButton(componentId, { ...CLOSE_BUTTON, onPress: close });
  useSubmitButton(componentId, { ...SUBMIT_BUTTON, enabled: !isSubmitting, isShown, onPress: () => submit() });
  // `step` as the key mounts the fields anew for a next form, so nothing they hold themselves
  // carries over to a field of the same name. A refresh leaves `step` alone and keeps them
  // mounted.
  return (
    <AppsFormComponent
      key={step}
      {...shown}
      componentId={componentId}
      isSubmitting={isSubmitting}
      onChange={state.change}
      onSubmit={submit}
      performLookup={state.lookUp}
      teamId={context.team_id}
    />
  );
}
