import type { ManagedConfig } from '@platform/device/managed_config';
import { expect, test } from 'vitest';
import { Launch } from '@/constants';
import { parseDeepLink } from '@/navigation/deep_link';
import type { LaunchOptions } from '@/navigation/launch_options';
import { prefill } from './prefill';

const A = 'https://a.example';
const B = 'https://b.example';
const managed = { serverUrl: A, serverName: 'Company' };
const locked = { ...managed, allowOtherServers: 'false' };

const linkTo = (url: string): LaunchOptions => ({
  launchType: Launch.DeepLink,
  extra: parseDeepLink(url, { asServer: true }),
});
const left = { launchType: Launch.Normal, serverUrl: B, displayName: 'Mine', isLoggedOut: true };
const expired = { launchType: Launch.AddServer, serverUrl: B, displayName: 'Mine' };

test.each<[string, LaunchOptions, ManagedConfig, Partial<ReturnType<typeof prefill>>]>([
  ['a first start', { launchType: Launch.Normal }, {}, { url: '', connects: false }],
  ['a managed start', { launchType: Launch.Normal }, managed, { url: A, name: 'Company', connects: true }],
  ['a further server', { launchType: Launch.AddServer }, managed, { url: '', name: '', connects: false }],
  ['a further server in a locked app', { launchType: Launch.AddServer }, locked, { url: A, name: '', connects: false }],
  ['a logout', left, managed, { url: B, name: 'Mine', connects: false }],
  ['an expired session', expired, managed, { url: B, name: 'Mine', connects: true }],
  ['an expired session elsewhere, in a locked app', expired, locked, { url: A, name: '', connects: false }],
  ['a link', linkTo('b.example'), {}, { url: 'b.example', connects: true, deniesLink: false }],
  ['a link over https', linkTo(`${B}/team/channels/x`), {}, { url: B, connects: true }],
  [
    'a link past a proposed server',
    linkTo(B),
    managed,
    { url: B, name: 'Corbinet', connects: true, deniesLink: false },
  ],
  ['a link to the managed server', linkTo('a.example'), locked, { url: A, connects: true, deniesLink: false }],
  ['a link to another server', linkTo('b.example'), locked, { url: A, connects: false, deniesLink: true }],
])('%s fills in the server that is then connected to', (_, launch, config, expected) => {
  expect(prefill(launch, config)).toMatchObject(expected);
});
