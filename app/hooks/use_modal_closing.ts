import { useAndroidHardwareBackHandler, useNavButtonPressed } from './navigation';

export interface Modal {
  componentId: string;
  /**
   * The id of the cross in the modal's top bar. Without it, as in a screen that isn't a modal, `close` is never called.
   */
  closeButtonId?: string;
}

/** Runs `close` when somebody presses the modal's cross or goes back. */
export function useModalClosing({ componentId, closeButtonId }: Modal, close: () => void): void {
  useNavButtonPressed(closeButtonId ?? '', componentId, { callback: close, values: [close] });
  useAndroidHardwareBackHandler(closeButtonId ? componentId : undefined, close);
}
