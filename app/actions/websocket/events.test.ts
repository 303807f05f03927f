import { expect, test, vi } from 'vitest';
import { registerCalls } from '@/calls/calls';
import { callsCodeWith } from '@/calls/testing/test_calls';
import type { WebSocketMessage } from '@/types/websocket';
import { logError } from '@/utils/log';
import { handleWebSocketEvent } from './events';

vi.mock('@/utils/log');
vi.mock('./new_post', async () => {
  await pause();
  return {
    handleNewPostEvents: async (_serverUrl: string, messages: WebSocketMessage[]) => {
      await pause();
      handled.push(`${messages.length} posted`);
    },
  };
});
vi.mock('./post', () => ({ handlePostEdited: () => Promise.reject(new Error('bad')) }));
vi.mock('./channel', () => ({ handleChannelViewedEvent: note() }));
vi.mock('./thread', () => ({ handleThreadUpdatedEvent: note(), handleThreadReadChangedEvent: note() }));

const handled: string[] = [];
const pause = () => new Promise((resolve) => setTimeout(resolve, 200));
const note =
  () =>
  async (_serverUrl: string, { event, data }: WebSocketMessage) => {
    handled.push(`${event} ${data.channel_id ?? ''}`.trim());
  };

const receive = (event: string, data = {}) => handleWebSocketEvent('a', { event, data, broadcast: {}, seq: 0 });

test('events about one thing wait for each other, though one loads, is slow or fails; new posts join', async () => {
  const post = { channel_id: 'boats' };
  const posted = () => receive('posted', { post: JSON.stringify(post) });
  await Promise.all([
    posted(),
    posted(),
    receive('Posted', post),
    receive('post_edited', { post: JSON.stringify(post) }),
    receive('multiple_channels_viewed', { channel_times: { boats: 1, board: 1 } }),
    receive('thread_updated', { thread: JSON.stringify({ id: 'root', post }) }),
    posted(),
    receive('thread_read_changed'),
  ]);
  expect(handled).toEqual([
    'multiple_channels_viewed board',
    '2 posted',
    'multiple_channels_viewed boats',
    'thread_updated',
    'thread_read_changed',
    '1 posted',
  ]);
  expect(logError).toHaveBeenCalledOnce();
});

test('calls get the events that nobody else handles', async () => {
  const handleCallEvent = vi.fn();
  registerCalls(async () => callsCodeWith({ handleCallEvent }));
  void receive('custom_com.vorlinde.calls_call_start');
  void receive('channel_viewed');
  await vi.waitFor(() => expect(handleCallEvent).toHaveBeenCalledOnce());
  registerCalls(undefined);
});
