import { useEffect, useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { Keyboard } from 'react-native';
import { useAndroidHardwareBackHandler, useNavButtonPressed } from '@/hooks/navigation';
import { useOneRequest } from '@/hooks/use_one_request';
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
  const requests = useOneRequest();
  const isOpen = useRef(true);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  /** Does nothing after the form was closed, because the next form may have the same id. */
  const close = async () => {
    if (!isOpen.current) return;
    isOpen.current = false;
    discard();
    Keyboard.dismiss();
    await dismissModal({ componentId });
  };
  useAndroidHardwareBackHandler(componentId, close);

  const submitOnce = (submit: () => Promise<void>) =>
    requests.run(async () => {
      if (!isOpen.current) return;
      setSubmitting(true);
      try {
        await submit();
      } finally {
        setSubmitting(false);
      }
    });
  return { close, isOpen: () => isOpen.current, isSubmitting, save, submitOnce };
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
  const text = label || formatMessage({ id: t('interactive_dialog.submit'), defaultMessage: 'Submit' });
  useEffect(() => {
    const look = { color, disabledColor: changeOpacity(color, 0.32), enabled };
    const submit = { ...buildNavigationButton(id, testID, { text }), ...look };
    setButtons(componentId, { rightButtons: isShown ? [submit] : [] });
  }, [componentId, id, testID, text, color, enabled, isShown]);
  useNavButtonPressed(id, componentId, { callback: onPress, values: [onPress] });
}
