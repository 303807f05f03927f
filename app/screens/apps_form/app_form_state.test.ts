/*
 * Drives AppFormState without React and without a server, with the calls to the app mocked. The
 * tests enter values, submit or look up, and compare the resulting snapshots. Answers to refreshes
 * are held back in `refreshes` until a test releases them, which lets it choose the order in which
 * they arrive, including a late one after a newer request or a submission.
 */
import { createIntl } from 'react-intl';
import { beforeEach, expect, test, vi } from 'vitest';
import { type AppCallResult, doAppFetchForm, doAppLookup, doAppSubmit } from '@/actions/remote/apps';
import type { AppCallResponse, AppForm } from '@/types/app';
import { AppFormState } from './app_form_state';

// With `spy` the functions keep their own code until a test replaces them, so appErrorText still
// makes the real texts.
vi.mock('@/actions/remote/apps', { spy: true });

/**
 * No messages are given, so the texts in the expectations are the default messages from the code.
 */
const intl = createIntl({ locale: 'en', onError: () => {} });

/**
 * `boat` is the field that must be filled in. `rules` and `action` are required as well but never
 * block a submission: markdown takes no input, and `action` is drawn as buttons. An omitted
 * argument leaves its field without a value.
 */
const formWith = (boat?: string, remarks?: string): AppForm => ({
  source: { path: '/form' },
  submit: { path: '/book' },
  submit_buttons: 'action',
  fields: [
    { name: 'boat', type: 'text', is_required: true, refresh: true, value: boat },
    { name: 'remarks', type: 'text', value: remarks },
    { name: 'nights', type: 'text', subtype: 'number' },
    { name: 'berth', type: 'dynamic_select', lookup: { path: '/free' } },
    { name: 'rules', type: 'markdown', is_required: true },
    { name: 'action', type: 'static_select', is_required: true, options: [{ value: 'book' }] },
  ],
});
const open = (form: AppForm) => new AppFormState(form, {}, { serverUrl: 'https://harbour.example', intl });

/** The app's answers to the requests for a refreshed form, one for each request. */
let refreshes: ((form: AppForm) => Promise<unknown>)[];

beforeEach(() => {
  vi.resetAllMocks();
  refreshes = [];
  vi.mocked(doAppFetchForm).mockImplementation(() => {
    const promise = new Promise<AppCallResult>((resolve) => {
      // Returns the promise that the state is already waiting for. The state's turn comes first,
      // so it has dealt with the answer by the time a test has awaited this.
      refreshes.push((form) => {
        resolve({ data: { type: 'form', form } });
        return promise;
      });
    });
    return promise;
  });
});

test('only the newest refresh counts, and what was entered since it was sent stays', async () => {
  const state = open(formWith());
  state.change('boat', 'a');
  state.change('boat', 'ar');
  state.change('remarks', 'Late');
  expect(vi.mocked(doAppFetchForm).mock.lastCall?.[1]).toMatchObject({
    selected_field: 'boat',
    values: { boat: 'ar' },
  });
  // The request already held the boat, so the app's "AR" replaces it. The remarks were entered
  // after the request, so "Late" wins over "None". The older answer no longer matches the current
  // map and is dropped.
  await refreshes[1]?.(formWith('AR', 'None'));
  await refreshes[0]?.(formWith('A'));
  expect(state.getSnapshot().values).toEqual({ boat: 'AR', remarks: 'Late' });
});

test('choices that aren’t among the options are left out, also after a refresh', async () => {
  const [small, large] = ['s', 'l'].map((value) => ({ label: value, value }));
  // Of these three only 's' is offered at first: null identifies nothing, and 'xl' isn't among the
  // options.
  const fromApp = JSON.parse('[null, { "value": "xl" }, { "value": "s" }]');
  const piers = (...options: object[]): AppForm => ({
    ...formWith('Tern'),
    fields: [
      { name: 'boat', type: 'text', refresh: true },
      { name: 'pier', type: 'static_select', options, value: large },
      { name: 'piers', type: 'static_select', multiselect: true, options, value: fromApp },
      { name: 'berth', type: 'dynamic_select', value: { value: 'b7' } },
    ],
  });
  const state = open(piers({ value: 's' }));
  const berth = { value: 'b7' };
  // `pier` starts with 'l', which isn't offered, and so has no value. `berth` keeps its choice
  // without any options, since only static selects are checked against them.
  expect(state.getSnapshot().values).toEqual({ piers: [{ value: 's' }], berth });
  state.change('boat', 'Tern');
  state.change('pier', small ?? null);
  // The pier was chosen after the request and would be kept, but the new form offers only 'm'.
  // `piers` is left with an empty list, which counts as no value.
  await refreshes[0]?.(piers({ value: 'm' }));
  expect(state.getSnapshot().values).toEqual({ berth });
  // The same choice is now refused on entry, as can happen when the list of choices was opened
  // before the refresh.
  state.change('pier', small ?? null);
  expect(state.getSnapshot().values).toEqual({ berth });
});

test('a form goes out with its button once it is complete, and its next step outlasts an older refresh', async () => {
  const next = { submit: { path: '/pay' }, fields: [{ name: 'cash', type: 'bool', value: 'TRUE' }] };
  vi.mocked(doAppSubmit).mockResolvedValue({ data: { type: 'form', form: next } });
  const state = open(formWith());
  await state.submit('book');
  expect(state.getSnapshot().errors).toEqual({ fields: { boat: 'This field is required.' } });

  state.change('boat', 'Argo');
  // These are the Arabic-Indic digits for 12. The field is a number, so they go out as plain
  // digits.
  state.change('nights', '١٢');
  await state.submit('book');
  // The next form has replaced the map that this refresh was sent with, so its answer can't bring
  // the previous form back.
  await refreshes[0]?.(formWith('Argo'));
  // A single call shows that the incomplete form never reached the app.
  expect(vi.mocked(doAppSubmit).mock.calls.map(([, call]) => call.values)).toEqual([
    { boat: 'Argo', nights: '12', action: 'book' },
  ]);
  expect(state.getSnapshot()).toEqual({ form: next, values: { cash: true }, entered: {}, errors: {}, step: 1 });
});

// In turn: a refusal without any text gets a general one, an error of a drawn field goes to that
// field, one for an unknown field gives way to the text, and one for the button field moves to the
// top with its name, since no input could show it.
test.each<[AppCallResponse, object]>([
  [{}, { top: 'Unknown error occurred.' }],
  [{ data: { errors: { boat: 'Too long' } } }, { fields: { boat: 'Too long' } }],
  [{ text: 'Full', data: { errors: { curse: 'Yes' } } }, { top: 'Full' }],
  [{ data: { errors: { action: 'Not now' } } }, { top: expect.stringContaining('`action`. Error: `Not now`') }],
])('after the refusal %j the form stays and says why', async (error, errors) => {
  vi.mocked(doAppSubmit).mockResolvedValue({ error });
  const state = open(formWith('Argo'));
  expect(await state.submit('book')).toBeUndefined();
  expect(state.getSnapshot().errors).toEqual(errors);
});

test('a failed lookup shows under its field until one succeeds, whose blank options are left out', async () => {
  vi.mocked(doAppLookup)
    .mockResolvedValueOnce({ error: { text: 'Which pier?' } })
    .mockResolvedValueOnce({ data: { data: { items: [{ value: ' ' }, { value: 'N1' }] } } });
  const state = open(formWith());
  await expect(state.lookUp('berth', '')).rejects.toThrow('Which pier?');
  expect(state.getSnapshot().errors).toEqual({ fields: { berth: 'Which pier?' } });
  expect(await state.lookUp('berth', 'n')).toEqual([{ value: 'N1' }]);
  // A success clears only errors that a lookup or refresh has set; those of a submission would
  // have stayed.
  expect(state.getSnapshot().errors).toEqual({});
});

test('a lookup that a newer one has replaced leaves no error', async () => {
  vi.mocked(doAppLookup)
    .mockResolvedValueOnce({ error: { text: 'Too short' } })
    .mockReturnValueOnce(new Promise(() => {}));
  const state = open(formWith());
  const replaced = state.lookUp('berth', 'n');
  // This lookup never ends, but starting it raises the count to 2. The first one has turn 1, so it
  // still throws but leaves the snapshot alone.
  void state.lookUp('berth', 'no');
  await expect(replaced).rejects.toThrow();
  expect(state.getSnapshot().errors).toEqual({});
});
