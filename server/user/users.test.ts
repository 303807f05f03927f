import { TestServer } from '@server/testing/test_server';
import { expect, test } from 'vitest';

const server = new TestServer();

test('a SAML account keeps its locked names, and may send them unchanged', async () => {
  const sam = await server.signIn('sam');
  const patch = async (body: object) => (await sam.fetch('PUT', '/users/me/patch', { body })).status;
  expect(await patch({ first_name: 'Samuel' })).toBe(409);
  expect(await patch({ first_name: 'Sam', nickname: 'Owl' })).toBe(200);
});

test('people without a picture get one that every app can show', async () => {
  const bob = await server.signIn('bob');
  const { headers } = await bob.fetch('GET', `/users/${bob.id}/image`);
  expect(headers.get('content-type')).toBe('image/png');
});

test('attributes are refused while they are switched off', async () => {
  const bob = await server.signIn('bob');
  await server.control('config', { FeatureFlagCustomProfileAttributes: 'false' });
  expect((await bob.fetch('PATCH', '/custom_profile_attributes/values', { body: {} })).status).toBe(501);
});
