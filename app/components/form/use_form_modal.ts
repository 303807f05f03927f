/*
 * Ties a form to the modal that shows it and to the buttons of its navigation bar. `useFormModal`
 * keeps two flags in a ref, which `close` and `submitOnce` check before they act, and copies one
 * of them to React state so that the form can show a submission in progress. The two button hooks
 * put their button into the bar in an effect and listen for presses with the same id, so a new
 * `onPress` doesn't set the button again.
 */
import { useEffect, useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { Keyboard } from 'react-native';
import { useAndroidHardwareBackHandler, useNavButtonPressed } from '@/hooks/navigation';
import { useUnsavedForm } from '@/hooks/use_unsaved_form';
import { t } from '@/i18n/messages';
import { buildNavigationButton, dismissModal, setButtons } from '@/navigation/navigation';
import { closeButton } from '@/navigation/navigation_options';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

/**
 * Manages a form's modal. It sends one submission at a time, and closes once, even if the user also goes back. `form` and
 * `values` are those of `useUnsavedForm`, as is `save`, which sends them.
 */
export function useFormModal(componentId: string, form: string, values: unknown) {
  const { discard, save } = useUnsavedForm(componentId, form, values);
  const [isSubmitting, setSubmitting] = useState(false);
  // A ref changes at once, but state only with the next render. Two quick presses before that
  // render would both find the state still false and send the form twice.
  const state = useRef({ isOpen: true, isSubmitting: false }).current;
  useEffect(() => {
    // React's strict mode runs the cleanup and the effect once more after mounting. Without this
    // line the flag would then stay false, and `close` and `submitOnce` would do nothing.
    state.isOpen = true;
    return () => {
      state.isOpen = false;
    };
  }, [state]);

  /** Does nothing after the form was closed, because the next form may have the same id. */
  const close = async () => {
    if (!state.isOpen) return;
    // Set before the first await, so that a second call, such as the back button during the
    // dismissal, returns above.
    state.isOpen = false;
    discard();
    Keyboard.dismiss();
    await dismissModal({ componentId });
  };
  useAndroidHardwareBackHandler(componentId, close);

  async function submitOnce(submit: () => Promise<void>) {
    if (state.isSubmitting || !state.isOpen) return;
    state.isSubmitting = true;
    setSubmitting(true);
    try {
      // If this fails, both flags are still reset and the user can try again. The error goes on to
      // the caller.
      await submit();
    } finally {
      state.isSubmitting = false;
      setSubmitting(false);
    }
  }
  return { close, isOpen: () => state.isOpen, isSubmitting, save, submitOnce };
}

interface BarButton {
  id: string;
  testID: string;
  onPress: () => void;
}

export function useCloseButton(componentId: string, { id, testID, onPress }: BarButton) {
  const { sidebarHeaderTextColor: color } = useTheme();
  useEffect(() => {
    setButtons(componentId, { leftButtons: [{ ...closeButton(id, color), testID }] });
  }, [componentId, id, testID, color]);
  useNavButtonPressed(id, componentId, { callback: onPress, values: [onPress] });
}

interface SubmitButton extends BarButton {
  /** Replaces "Submit". */
  label?: string;
  enabled: boolean;
  isShown?: boolean;
}

export function useSubmitButton(componentId: string, { id, testID, onPress, ...button }: SubmitButton) {
  const { enabled, isShown = true, label } = button;
  const { formatMessage } = useIntl();
  const { sidebarHeaderTextColor: color } = useTheme();
  // An empty label counts as none and also gives the translated "Submit".
  const text = label || formatMessage({ id: t('interactive_dialog.submit'), defaultMessage: 'Submit' });
  useEffect(() => {
    const look = { color, disabledColor: changeOpacity(color, 0.32), enabled };
    const submit = { ...buildNavigationButton(id, testID, { text }), ...look };
    // A hidden button needs the empty list. Skipping the call would leave a button that was set
    // earlier in the bar.
    setButtons(componentId, { rightButtons: isShown ? [submit] : [] });
  }, [componentId, id, testID, text, color, enabled, isShown]);
  useNavButtonPressed(id, componentId, { callback: onPress, values: [onPress] });
}
