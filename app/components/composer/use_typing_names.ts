import { useEffect, useState } from 'react';
import { Events } from '@/constants';
import { DeviceEvents } from '@/utils/device_events';

/** How many milliseconds the last name stays, so that the line doesn't flicker between two events about a person. */
const LINGER_MS = 500;
const MOST_NAMED = 3;

/** Returns the names of those who are typing, three at most: whose latest event is the oldest comes first. */
export function useTypingNames(channelId: string, rootId: string): string[] {
  const [names, setNames] = useState<string[]>([]);

  useEffect(() => {
    const typing = new Map<string, string>();
    let lingering: ReturnType<typeof setTimeout> | undefined;
    const show = () => setNames([...typing.values()].slice(0, MOST_NAMED));

    const listen = (name: 'USER_TYPING' | 'USER_STOP_TYPING', { isTyping }: { isTyping: boolean }) =>
      DeviceEvents.addListener(name, (event) => {
        if (event.channelId !== channelId || (event.rootId || '') !== rootId) return;
        const wasTyping = typing.delete(event.userId);
        if (isTyping) typing.set(event.userId, event.username ?? '');
        else if (!wasTyping) return; // every new message also emits `USER_STOP_TYPING` for its author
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
