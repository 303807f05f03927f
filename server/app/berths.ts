/**
 * Books berths, by a command or by a form with fields of every kind. Clients fetch the form again whenever the boat or
 * the pier changes. Its button "Review" leads to a second form.
 */
import type { Call } from '@server/http/call';
import { isRecord } from '@server/http/fields';
import { AppFieldTypes } from '@/constants/apps';
import type { AppField, AppForm, AppFormValue } from '@/types/app';
import { type App, chosenIn, entry, found, ok, optionsOf, refuse, show } from './app';

const { BOOL, CHANNEL, DYNAMIC_SELECT, MARKDOWN, STATIC_SELECT, TEXT, USER } = AppFieldTypes;

/**
 * The keys are the labels of the piers, not their values: `lookUpBerths` gets "Old Quay" from
 * `chosenIn`, while the option's value is "old quay".
 */
const BERTHS = new Map([
  ['North', ['N1', 'N2', 'N3', 'N4']],
  ['South', ['S1', 'S2']],
  ['Old Quay', ['Q1', 'By the crane']],
]);
/**
 * The field's description, the check in `book` and its error text all take the limit from here.
 */
const MOST_NIGHTS = 14;

/**
 * The bindings and the form itself name the same source, so the first fetch and each refresh end
 * in `bookingForm`.
 */
const SOURCE = { path: '/form' };

/**
 * `/form` serves two ends: it is the source of the form, and what the command "form" calls, since
 * `entry` makes the path from the location.
 */
export const berths: App = {
  id: 'berths',
  postMenu: [{ location: 'book', label: 'Book a berth', icon: 'bookmark-outline', form: { source: SOURCE } }],
  channelInfo: [{ location: 'book', label: 'Book a berth', icon: 'bookmark-outline', form: { source: SOURCE } }],
  commands: [
    {
      location: 'berth',
      label: 'Berth',
      hint: '[book|form]',
      description: 'Book a berth',
      bindings: [
        { location: 'book', label: 'book', hint: '[boat]', description: 'In one line', form: { source: SOURCE } },
        entry('form', 'form', { description: 'With a form' }),
      ],
    },
  ],
  paths: { '/form': (call) => show(bookingForm(call)), '/free': lookUpBerths, '/book': book, '/confirm': confirm },
};

/** `label` equals `name`, since commands use it as a flag. Forms show `modal_label`. */
const field = (name: string, modal_label: string, { type, ...more }: { type: string } & AppField): AppField => ({
  name,
  label: name,
  modal_label,
  type,
  ...more,
});

/**
 * The summary lists the fields in this order. It leaves out those with an empty `modal_label`,
 * here `rules` and `action`, which hold nothing to report.
 */
const FIELDS = [
  field('boat', 'Boat', {
    type: TEXT,
    position: 1,
    is_required: true,
    refresh: true,
    max_length: 30,
    description: 'Her name',
  }),
  field('pier', 'Pier', {
    type: STATIC_SELECT,
    is_required: true,
    refresh: true,
    options: optionsOf(...BERTHS.keys()),
    description: 'Where she is to lie',
  }),
  field('berth', 'Berth', {
    type: DYNAMIC_SELECT,
    lookup: { path: '/free' },
    description: 'One that is free at that pier',
  }),
  field('nights', 'Nights', { type: TEXT, subtype: 'number', value: '1', description: `${MOST_NIGHTS} at most` }),
  field('services', 'Services', {
    type: STATIC_SELECT,
    multiselect: true,
    options: optionsOf('Water', 'Fuel', 'Hull wash'),
    description: 'Paid at the office',
  }),
  field('power', 'Shore power', { type: BOOL, value: true, hint: 'Connect her', description: '230 V, 16 A' }),
  field('skipper', 'Skipper', { type: USER, description: 'Who answers for her' }),
  field('crew', 'Crew', { type: USER, multiselect: true, description: 'Who else is on board' }),
  field('channel', 'Channel', { type: CHANNEL, description: 'Where the crew can be reached' }),
  field('email', 'Email', { type: TEXT, subtype: 'email', description: 'For the bill' }),
  field('remarks', 'Remarks', { type: TEXT, subtype: 'textarea', position: -1, description: 'For the harbour master' }),
  field('fee', 'Fee for a night', { type: TEXT, readonly: true, value: '24 €' }),
  field('rules', '', { type: MARKDOWN, description: 'Berths are to be cleared by **noon**.' }),
  field('action', '', {
    type: STATIC_SELECT,
    options: optionsOf('Book', 'Review'),
    description: 'Book at once, or review',
  }),
];

/** The form with everything that was filled in, except the berth if the pier has changed. */
function bookingForm({ body }: Call): AppForm {
  // With the boat "Anna" the header reads "Welcome to the harbour, **Anna**!"; with an empty name
  // it ends after "harbour".
  const values = body.fields('values');
  const stale = body.text('selected_field') === 'pier' ? 'berth' : undefined;
  return {
    title: 'Book a berth',
    header: `Welcome to the harbour${values.text('boat') && `, **${values.text('boat')}**`}!`,
    source: SOURCE,
    submit: { path: '/book' },
    submit_buttons: 'action',
    fields: FIELDS.map((one) => {
      // A field without a usable value keeps its default from `FIELDS`, such as one night. The
      // test is for the type and not for truth, so a switch that was turned off stays off. Values
      // go into a copy, because `FIELDS` is shared by all calls.
      const value = values.all[one.name ?? ''];
      return isFormValue(value) && one.name !== stale ? { ...one, value } : one;
    }),
  };
}

/**
 * Looks only at the outer type; what an array or record holds isn't checked. A number doesn't
 * pass, so the field would fall back to its default.
 */
const isFormValue = (value: unknown): value is AppFormValue =>
  typeof value === 'string' || typeof value === 'boolean' || Array.isArray(value) || isRecord(value);

/**
 * An empty query finds all berths of the pier, since every text includes the empty one; "crane" at
 * Old Quay finds "By the crane". A query without a match gives an empty list, and only a missing
 * or unknown pier is refused.
 */
function lookUpBerths(call: Call) {
  const [pier = ''] = chosenIn(call, 'pier');
  const query = call.body.text('query').toLowerCase();
  const free = BERTHS.get(pier)?.filter((berth) => berth.toLowerCase().includes(query));
  return free ? found(free.map((berth) => ({ label: berth, value: berth }))) : refuse({ text: 'Choose a pier first.' });
}

/**
 * Only answers with a text or a form. Nothing is stored, so a booked berth is still offered by
 * `lookUpBerths`.
 */
function book(call: Call) {
  const values = call.body.fields('values');
  const nights = Number(values.text('nights', '1'));
  // Written as a negation for the sake of `NaN`: "two" becomes `NaN`, both comparisons are false,
  // and the stay is refused. Asking for `nights < 1 || nights > MOST_NIGHTS` would let it through.
  if (!(nights >= 1 && nights <= MOST_NIGHTS)) {
    return refuse({ text: 'This stay can’t be booked.', errors: { nights: `From 1 to ${MOST_NIGHTS} nights.` } });
  }
  // For testing, two boats cause faulty answers: an error for a field that the form lacks, and an error without a text.
  if (values.text('boat') === 'Flying Dutchman') return refuse({ errors: { curse: 'She may never make port.' } });
  if (values.text('boat') === 'Mary Celeste') return refuse();
  // A form sends the value of the pressed button, a command the whole option.
  const action = values.text('action') || values.fields('action').text('value');
  // `optionsOf` makes the value "review" from the label "Review". Any other action, or none, books
  // at once.
  return action === 'review' ? show(reviewForm(summaryOf(call))) : ok(`Booked:\n${summaryOf(call)}`);
}

/**
 * Gives a line for each field that has something to show: three nights become "- Nights: **3**",
 * and two chosen services "- Services: **Water, Fuel**". An empty array makes `flatMap` drop the
 * field.
 */
function summaryOf(call: Call) {
  const values = call.body.fields('values');
  return FIELDS.flatMap(({ name = '', modal_label, type }) => {
    const text = type === BOOL && values.flag(name) ? 'yes' : values.text(name) || chosenIn(call, name).join(', ');
    return modal_label && text ? `- ${modal_label}: **${text}**` : [];
  }).join('\n');
}

/**
 * The booking goes along only as text in the header. This form has no field but the payment, so
 * `confirm` can't tell which boat it is for.
 */
const reviewForm = (summary: string): AppForm => ({
  title: 'Review the booking',
  header: summary,
  submit: { path: '/confirm' },
  fields: [field('payment', 'Payment', { type: STATIC_SELECT, is_required: true, options: optionsOf('Card', 'Cash') })],
});

function confirm(call: Call) {
  // `chosenIn` gives an array, which the template turns into text: `['Card']` becomes "Card".
  return ok(`Booked. Payment: **${chosenIn(call, 'payment')}**.`);
}
