/** "/drill" gives each kind of answer on request, the faulty ones too. "/ping" takes no argument at all. */
import type { Call } from '@server/http/call';
import { AppCallResponseTypes, AppFieldTypes } from '@/constants/apps';
import type { AppCallResponse, AppForm } from '@/types/app';
import { type App, chosenIn, entry, logbookOf, navigate, ok, optionsOf, refuse, show } from './app';

/**
 * The keys are also the options of `askingForm`, so a new kind of answer needs only an entry here.
 */
const ANSWERS: Record<string, (call: Call) => AppCallResponse> = {
  ok: () => ok('All hands accounted for.'),
  untyped: () => ({ text: 'An answer without a type.' }),
  silent: () => ok(),
  // Submitting this form leads back to `/drill`, so the drill can go on from answer to answer.
  form: () => show(askingForm()),
  navigate: (call) => navigate(logbookOf(call).address),
  call: () => ({ type: AppCallResponseTypes.CALL }),
  error: () => refuse({ text: 'The drill has failed.' }),
  mute: () => refuse(),
  field: () => refuse({ errors: { answer: 'Not this one.' } }),
  // The form has no field `lifeboat`, unlike `answer` above, so the client has no place for this
  // error.
  stranger: () => refuse({ errors: { lifeboat: 'It leaks.' } }),
};

/**
 * Reads `ANSWERS` when called. As `drill` calls it at load, both constants have to stand above
 * `drill`.
 */
const askingForm = (): AppForm => ({
  title: 'Drill',
  header: 'Which answer shall the app give?',
  submit: { path: '/drill' },
  fields: [
    {
      name: 'answer',
      label: 'answer',
      modal_label: 'Answer',
      type: AppFieldTypes.STATIC_SELECT,
      position: 1,
      is_required: true,
      options: optionsOf(...Object.keys(ANSWERS)),
    },
  ],
});

export const drill: App = {
  id: 'drill',
  commands: [
    entry('ping', 'ping', { description: 'See whether the apps are awake' }),
    { location: 'drill', label: 'drill', hint: '[answer]', description: 'Try each kind of answer', form: askingForm() },
  ],
  paths: { '/ping': () => ok('Pong.'), '/drill': answerAsAsked },
};

/**
 * An empty or unknown choice finds nothing in the `Map` and is refused. The `Map` also keeps
 * inherited names such as `toString` from counting as answers.
 */
function answerAsAsked(call: Call) {
  const [asked = ''] = chosenIn(call, 'answer');
  return new Map(Object.entries(ANSWERS)).get(asked)?.(call) ?? refuse({ text: 'There is no such drill.' });
}
