import { addMicrophoneListener, check, type PermissionStatus } from '@platform/permissions/permissions';
import { useEffect, useState } from 'react';
import { MessageBarType } from '@/constants/calls';
import { MessageBar } from './MessageBar';

/** Tells why one can't speak in the call: the device has no microphone, or the app may not use it. */
export function MicrophoneBar({ onDismiss }: { onDismiss: () => void }) {
  const [status, setStatus] = useState<PermissionStatus>();
  useEffect(() => {
    const look = async () => setStatus(await check('microphone'));
    void look();
    const listener = addMicrophoneListener(look);
    return () => listener.remove();
  }, []);
  if (!status) return null;
  const type = status === 'unavailable' ? MessageBarType.NoMicrophone : MessageBarType.Microphone;
  return <MessageBar type={type} onDismiss={onDismiss} />;
}
