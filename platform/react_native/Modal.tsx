import { navigationView } from '@platform/navigation/navigation';
import { useEffect, useId, useRef, useSyncExternalStore } from 'react';
import type { ModalProps } from 'react-native';
import { Modal as WebModal } from 'react-native-web';
import { BackHandler } from './back_handler';

interface Props extends Omit<ModalProps, 'onRequestClose'> {
  onRequestClose?: () => void;
}

/** react-native-web's Modal, which the back button closes too, and which is hidden while the app is locked. */
export function Modal({ onDismiss, onRequestClose, visible = true, ...props }: Props) {
  const isLocked = useSyncExternalStore(navigationView.watch, () => navigationView.display().locks.length > 0);
  const id = useId();
  const close = useRef(onRequestClose);
  useEffect(() => {
    close.current = onRequestClose;
  });
  useEffect(() => {
    if (!visible) return;
    return BackHandler.addEventListener('hardwareBackPress', () => {
      close.current?.();
      return true;
    }).remove;
  }, [visible]);
  const name = props['aria-label'] ? undefined : { id, 'aria-labelledby': id }; // its own content names it
  const onClosed = visible ? undefined : onDismiss; // a lock hides it, but nobody has closed it
  return <WebModal {...name} {...props} onDismiss={onClosed} visible={visible && !isLocked} />;
}
