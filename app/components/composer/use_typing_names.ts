import { useEffect, useState } from 'react';
import { DeviceEventEmitter } from 'react-native';
import { Events } from '@/constants';

interface TypingEvent {
  channelId: string;
  rootId?: string;
  userId: string;
  username?: string;
}

/** So that the line doesn't flicker between two reports of the same person. */
const LINGER_MS = 500;

/** In the order of their last reports. */
export function useTypingNames(channelId: string, rootId: string): string[] {
  const [names, setNames] = useState<string[]>([]);

  useEffect(() => {
    const typing = new Map<string, string>();
    let lingering: ReturnType<typeof setTimeout> | undefined;
    const show = () => setNames([...typing.values()]);

    const listen = (name: string, { isTyping }: { isTyping: boolean }) =>
      DeviceEventEmitter.addListener(name, (event: TypingEvent) => {
        if (event.channelId !== channelId || (event.rootId || '') !== rootId) return;
        const wasTyping = typing.delete(event.userId);
        if (isTyping) typing.set(event.userId, event.username ?? '');
        else if (!wasTyping) return; // every message that arrives ends its author's typing
        clearTimeout(lingering);
        if (typing.size) show();
        else lingering = setTimeout(show, LINGER_MS);
      });

    const subscriptions = [
      listen(Events.USER_TYPING, { isTyping: true }),
      listen(Events.USER_STOP_TYPING, { isTyping: false }),
    ];
    return () => {
      for (const subscription of subscriptions) subscription.remove();
      clearTimeout(lingering);
      setNames([]);
    };
  }, [channelId, rootId]);

  return names;
}
