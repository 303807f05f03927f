/*
 * Tries the control routes against a running server: ordered faults, the list of seen requests,
 * acting as somebody else, paused and cut websockets, calm and reset. The tests share one server,
 * so what one of them orders or changes there can matter to the next. They therefore use up their
 * faults or end them with `calm`, and the list of requests is emptied before it is compared.
 */
import { TestServer } from '@server/testing/test_server';
import { expect, test } from 'vitest';
import type { ApiPost } from '@/types/post';

const server = new TestServer();

test('a fault answers, cuts or delays as many requests as it says', async () => {
  const bob = await server.signIn('bob');
  // The query lets the faults below match in two ways: `/users/me$` fits the path without it,
  // `a=1` fits the whole address.
  const me = () => bob.fetch('GET', '/users/me?a=1');
  // Two of the three requests use up the fault, so the third gets the server's own answer.
  await server.control('fault', { method: 'GET', path: '/users/me$', status: 503, body: { id: 'busy' }, times: 2 });
  const answers = [await me(), await me(), await me()];
  expect(answers.map(({ status }) => status)).toEqual([503, 503, 200]);
  expect(await answers[0]?.json()).toEqual({ id: 'busy' });

  await server.control('fault', { method: 'GET', path: 'a=1', drop: true, times: 1 });
  await expect(me()).rejects.toThrow();
  // With a body, `drop` lets the answer begin and then cuts it. That's why reading the text is
  // part of what must fail here, while the fault above fails without a body to read.
  await server.control('fault', { method: 'GET', path: 'me', drop: true, body: '<html>half of it', times: 1 });
  await expect(me().then((answer) => answer.text())).rejects.toThrow();

  await server.control('fault', { method: 'GET', path: 'me', delay: 80, times: 1 });
  const start = performance.now();
  expect((await me()).status).toBe(200);
  // A little less than the ordered 80 ms, as timers and clocks may differ slightly.
  expect(performance.now() - start).toBeGreaterThan(75);
});

test('what clients asked is told once, and what others do goes through the ordinary routes', async () => {
  const bob = await server.signIn('bob');
  const boats = await bob.channel('boats');
  // Reading the list empties it, so bob's login is gone before the part that counts.
  await (await server.control('requests')).json();
  await bob.post(boats.id, 'Hello');
  const post = { user: 'cleo', method: 'POST', path: '/posts', body: { channel_id: boats.id, message: 'Hi' } };
  const answer = await server.control('as', post);
  const { user_id }: ApiPost = await answer.json();
  expect([answer.status, user_id]).toEqual([201, (await server.signIn('cleo')).id]);
  // The same post is refused for wes, which shows that `as` doesn't get round the permissions of
  // the route.
  expect((await server.control('as', { ...post, user: 'wes' })).status).toBe(403);

  const requests = await (await server.control('requests')).json();
  // Arrays must match in length too. The list has bob's post and cleo's login from the comparison
  // above, but neither of the two posts made with `as`, since those never pass `meet`.
  expect(requests).toMatchObject([
    {
      method: 'POST',
      path: '/api/v4/posts',
      body: { message: 'Hello' },
      headers: { authorization: expect.stringContaining('BEARER') },
    },
    { method: 'POST', path: '/api/v4/users/login' },
  ]);
  expect(await (await server.control('requests')).json()).toEqual([]);
});

test('websockets stand still, run on and are cut', async () => {
  const [bob, cleo] = await Promise.all([server.signIn('bob'), server.signIn('cleo')]);
  await Promise.all([bob.connect(), cleo.connect()]);
  await server.control('sockets', { action: 'pause', user: 'bob' });
  await server.control('config', { SiteName: 'Pier', BannerText: null });
  // Waiting for cleo first gives the empty list of bob a meaning: the event has gone out by then,
  // and his socket has held it back.
  await expect.poll(() => cleo.heard).toEqual(['config_changed']);
  expect(cleo.events.at(-1)?.data).toMatchObject({ config: { SiteName: 'Pier', Version: '10.5.0' } });
  expect(bob.heard).toEqual([]);
  await server.control('sockets', { action: 'resume' });
  await expect.poll(() => bob.heard).toEqual(['config_changed']);

  for (const action of ['drop', 'forget']) {
    // Fetched before the cut, so that the test waits for the end of this connection and not of a
    // later one.
    const lost = bob.closed;
    await server.control('sockets', { action, user: 'bob' });
    await lost;
    await bob.connect();
  }
  const [first, dropped, forgotten] = bob.events.flatMap(({ event, data }) =>
    event === 'hello' ? data.connection_id : [],
  );
  // After `drop` the client comes back to its old connection, after `forget` it has to begin a new
  // one under another id.
  expect(dropped).toBe(first);
  expect(forgotten).not.toBe(first);
});

test('to be calm ends all faults and pauses', async () => {
  const bob = await server.signIn('bob');
  await bob.connect();
  // Nine times is more than the test asks for, so the 200 below can only come from `calm`.
  await server.control('fault', { method: 'GET', path: '/users/me', status: 503, times: 9 });
  await server.control('sockets', { action: 'pause' });
  await server.control('config', { SiteName: 'Mole' });
  await server.control('calm');
  expect((await bob.fetch('GET', '/users/me')).status).toBe(200);
  await expect.poll(() => bob.heard).toEqual(['config_changed']);
});

test('a reset brings back the seed under the same ids', async () => {
  const before = await (await server.signIn('bob')).channel('boats');
  const bob = await server.signIn('bob');
  await bob.post(before.id, 'Gone in a moment');
  await server.control('reset');
  // The session went with the old store, so bob has to sign in again.
  expect((await bob.fetch('GET', '/users/me')).status).toBe(401);
  expect(await (await server.signIn('bob')).channel('boats')).toMatchObject({
    id: before.id,
    total_msg_count: before.total_msg_count,
  });
});
