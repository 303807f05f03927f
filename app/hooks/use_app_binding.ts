import { useCallback } from 'react';
import { type IntlShape, useIntl } from 'react-intl';
import { type AppCallResult, appErrorText, handleBindingClick, unknownTypeText } from '@/actions/remote/apps';
import { handleGotoLocation } from '@/actions/remote/command';
import { AppCallResponseTypes } from '@/constants/apps';
import { showAppForm } from '@/navigation/navigation';
import type { AppBinding, AppCallResponse, AppContext, AppForm } from '@/types/app';
import { createCallContext } from '@/utils/integration/apps';
import { useServerUrl } from './server_context';

const { FORM, NAVIGATE, OK } = AppCallResponseTypes;

interface AppBindingContext {
  channel_id: string;
  team_id: string;
  post_id?: string;
  root_id?: string;
}

interface AppBindingHandlers {
  /** Takes an answer with a text, also the app's last answer to a form. Isn't called when the answer has no text. */
  onSuccess: (response: AppCallResponse, message: string) => unknown;
  onError: (response: AppCallResponse, message: string) => unknown;
  /** Takes an answer that names an address. Without this handler, the address is opened. */
  onNavigate?: (response: AppCallResponse) => unknown;
  /** Takes an answer that holds a form. Without this handler, the form is shown. */
  onForm?: (form: AppForm) => unknown;
}

/**
 * Returns a function that calls a binding's app and resolves to a second function. Only that one runs the handlers, so
 * the caller can close its sheet in between. It resolves to whether the call went well.
 */
export function useAppBinding(place: AppBindingContext, handlers: AppBindingHandlers) {
  const serverUrl = useServerUrl();
  const intl = useIntl();
  return useCallback(
    async (binding: AppBinding) => {
      const context = createCallContext(binding, place);
      const result = await handleBindingClick(serverUrl, binding, { context, intl });
      return async () => {
        await actOn(result, handlers, { serverUrl, intl, context });
        return !result.error;
      };
    },
    [place, handlers, serverUrl, intl],
  );
}

function actOn(
  { data, error }: AppCallResult,
  { onSuccess, onError, onNavigate, onForm }: AppBindingHandlers,
  { serverUrl, intl, context }: { serverUrl: string; intl: IntlShape; context: AppContext },
) {
  if (error) return onError(error, appErrorText(intl, error));
  const { type, text, navigate_to_url: url, form } = data;
  if (type === OK) return text && onSuccess(data, text);
  if (type === NAVIGATE && url) return onNavigate ? onNavigate(data) : handleGotoLocation(serverUrl, intl, url);
  if (type === FORM && form) return onForm ? onForm(form) : showAppForm(serverUrl, form, { context, onSuccess });
  return onError(data, unknownTypeText(intl, type));
}
