import { expect, test, vi } from 'vitest';
import { registerCalls } from '@/managers/calls';
import { logError } from '@/utils/log';
import { handleWebSocketEvent } from './events';

vi.mock('@/utils/log');
vi.mock('./post', async () => {
  await new Promise((resolve) => setTimeout(resolve, 50));
  return { handleNewPostEvent: note('new post'), handlePostEdited: () => Promise.reject(new Error('bad')) };
});
vi.mock('./channel', () => ({ handleChannelViewedEvent: note('viewed') }));

const handled: string[] = [];
const note = (what: string) => (serverUrl: string) => void handled.push(`${what} ${serverUrl}`);

const receive = (event: string) => handleWebSocketEvent('a', { event, data: {}, broadcast: {}, seq: 0 });

test('events are handled in their order, though the code for the first one has yet to load', async () => {
  for (const event of ['posted', 'channel_viewed']) receive(event);
  await vi.waitFor(() => expect(handled).toEqual(['new post a', 'viewed a']));

  receive('post_edited');
  await vi.waitFor(() => expect(logError).toHaveBeenCalled());
  receive('Posted');
  receive('ephemeral_message');
  await vi.waitFor(() => expect(handled).toEqual(['new post a', 'viewed a', 'new post a']));
});

test('calls get the events that nobody else handles', () => {
  const handleCallEvent = vi.fn();
  const nothing = () => undefined;
  const others = {
    loadConfigAndCalls: nothing,
    loadCallForChannel: nothing,
    getCurrentCall: nothing,
    leaveCall: nothing,
  };
  registerCalls({ ...others, handleCallEvent });
  receive('custom_com.vorlinde.calls_call_start');
  receive('posted');
  registerCalls(undefined);
  expect(handleCallEvent).toHaveBeenCalledOnce();
});
