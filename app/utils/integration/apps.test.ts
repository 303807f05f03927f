import { expect, test } from 'vitest';
import type { AppBinding, AppField } from '@/types/app';
import { cleanBinding, cleanForm, createCallRequest, filterEmptyOptions, validateBindings } from './apps';

const submit = { path: '/go' };
const entry = (label: string, more: AppBinding = {}): AppBinding => ({ label, submit, ...more });
const top = (location: string, bindings: AppBinding[]): AppBinding => ({ app_id: 'app', location, bindings });

test.each([
  ['/post_menu', ['go', 'go', 'Go', 'go on']],
  ['/in_post', ['go', 'Go', 'go on']],
  ['/command', ['go', 'Go']],
])('at %s these labels are left: %j', (location, labels) => {
  const entries = [entry('go', { submit: undefined }), ...['go', 'go', 'Go', 'go on', ' '].map((one) => entry(one))];
  const { bindings = [] } = cleanBinding(top(location, entries), location);
  expect(bindings.map(({ label }) => label)).toEqual(labels);
  expect(new Set(bindings.map((one) => one.location)).size).toBe(labels.length);
});

test('an entry leads to exactly one thing that can be used, and inherits what it lacks', () => {
  const entries = [
    entry('both', { form: { submit } }),
    { label: 'dead form', form: { title: 'Form' } },
    { label: 'empty menu', bindings: [{ label: 'nothing' }] },
    { location: 'menu', bindings: [{ location: 'yes', submit }] },
    { label: 'form', location: 'form', app_id: 'other', form: { source: submit, fields: [{ name: 'two words' }] } },
  ];
  expect(cleanBinding(top('/command', entries), '/command').bindings).toEqual([
    {
      app_id: 'app',
      label: 'menu',
      location: '/command/menu',
      bindings: [{ app_id: 'app', label: 'menu', location: '/command/menu/yes', submit }],
    },
    { app_id: 'other', label: 'form', location: '/command/form', form: { source: submit, fields: [] } },
  ]);
});

test('top-level bindings are put in order; those at other places, and those with nothing left, go', () => {
  const places = ['/command', '/in_post', '/channel_header', '/post_menu'];
  const withoutApp = { location: '/post_menu', bindings: [entry('go')] };
  const bindings = validateBindings([withoutApp, ...places.map((place) => top(place, [entry('go')]))]);
  expect(bindings.map(({ location }) => location)).toEqual(['/post_menu', '/channel_header', '/command']);
  expect(validateBindings(null)).toEqual([]);
});

test('a form keeps the fields that can be named and filled', () => {
  const options = [{ value: 'a' }, { label: 'a', value: 'b' }, { label: 'A', value: 'a' }, {}, { label: 'c' }];
  const fields: AppField[] = [
    { label: 'nameless' },
    { name: 'a\tb', label: 'tab' },
    { name: 'title', label: 'two words' },
    { name: 'pier', type: 'static_select', options: [{}] },
    { name: 'boat', type: 'dynamic_select' },
    { name: 'pier', type: 'static_select', options },
    { name: 'again', label: 'pier' },
    { name: 'boat', type: 'dynamic_select', lookup: submit },
  ];
  const form = { fields };
  cleanForm(form);
  expect(form.fields).toEqual([
    { name: 'pier', type: 'static_select', options: [{ value: 'a' }, { label: 'c' }] },
    { name: 'boat', type: 'dynamic_select', lookup: submit },
  ]);
});

test('what a call wants expanded wins over the default; blank options are refused', () => {
  const { expand } = createCallRequest(
    { expand: { post: 'all' } },
    {},
    { defaultExpand: { post: 'summary', team: 'none' } },
  );
  expect(expand).toEqual({ post: 'all', team: 'none' });
  expect([' \t ', '', undefined, ' a '].map((value) => filterEmptyOptions({ value }))).toEqual([
    false,
    false,
    false,
    true,
  ]);
});
