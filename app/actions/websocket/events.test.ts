import { expect, test, vi } from 'vitest';
import { registerCalls } from '@/calls/calls';
import { callsCodeWith } from '@/calls/testing/test_calls';
import type { WebsocketEventMessage } from '@/types/websocket';
import { logError } from '@/utils/log';
import { handleWebSocketEvent } from './events';

vi.mock('@/utils/log');
vi.mock('./post_events', async () => {
  await pause();
  return {
    handlePostEvents: async (_serverUrl: string, messages: WebsocketEventMessage[]) => {
      await pause();
      handled.push(messages.map(({ event }) => event).join());
    },
  };
});
vi.mock('./post', () => ({ handlePostUnread: () => Promise.reject(new Error('bad')) }));
vi.mock('./channel', () => ({ handleChannelViewedEvent: note() }));
vi.mock('./thread', () => ({ handleThreadReadChangedEvent: note() }));

const handled: string[] = [];
const pause = () => new Promise((resolve) => setTimeout(resolve, 200));
const note =
  () =>
  async (_serverUrl: string, { event, data }: WebsocketEventMessage) => {
    handled.push(`${event} ${data.channel_id ?? ''}`.trim());
  };

const receive = (event: string, data = {}) => handleWebSocketEvent('a', { event, data, broadcast: {}, seq: 0 });

test('events about one thing wait for each other, though one loads, is slow or fails; those about posts join', async () => {
  const post = { channel_id: 'boats' };
  const aboutPost = (event: string) => receive(event, { post: JSON.stringify(post) });
  const updated = () => receive('thread_updated', { thread: JSON.stringify({ id: 'root', post }) });
  await Promise.all([
    aboutPost('posted'),
    aboutPost('post_edited'),
    receive('Posted', post),
    aboutPost('post_unread'),
    receive('multiple_channels_viewed', { channel_times: { boats: 1, board: 1 } }),
    updated(),
    aboutPost('posted'),
    receive('thread_read_changed', { thread_id: 'root' }),
    aboutPost('posted'),
    updated(),
  ]);
  expect(handled).toEqual([
    'multiple_channels_viewed board',
    'posted,post_edited',
    'multiple_channels_viewed boats',
    'thread_updated,posted,posted',
    'thread_read_changed',
    'thread_updated',
  ]);
  expect(logError).toHaveBeenCalledOnce();
});

test('calls get the events that nobody else handles', async () => {
  const handleCallEvent = vi.fn();
  registerCalls(async () => callsCodeWith({ handleCallEvent }));
  void receive('custom_com.vorlinde.calls_call_start');
  void receive('channel_viewed');
  await expect.poll(() => handleCallEvent).toHaveBeenCalledOnce();
  registerCalls(undefined);
});
