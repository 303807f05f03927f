import { useAndroidHardwareBackHandler, useNavButtonPressed } from './navigation';

export interface Modal {
  componentId: string;
  /** The id of the cross in the modal's top bar. Leave it out for a screen that isn't a modal: it has no use for this. */
  closeButtonId?: string;
}

/** Runs `close` when somebody presses the modal's cross or goes back. */
export function useModalClosing({ componentId, closeButtonId }: Modal, close: () => void): void {
  useNavButtonPressed(closeButtonId ?? '', componentId, { callback: close, values: [close] });
  useAndroidHardwareBackHandler(closeButtonId ? componentId : undefined, close);
}
