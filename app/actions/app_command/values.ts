/** Converts the texts that were typed for a command's fields into the values that its app receives. */
import { fetchChannelById, fetchChannelByName } from '@/actions/remote/load_channels';
import { fetchUsersByIds, fetchUsersByUsernames } from '@/actions/remote/user';
import { AppFieldTypes } from '@/constants/apps';
import { getChannelById, getChannelByName } from '@/database/queries/channel';
import { queryUsersByUsername } from '@/database/queries/user';
import type { AppCall, AppCallRequest, AppField, AppFormValue, AppSelectOption } from '@/types/app';
import { createCallRequest, isSwitchedOn } from '@/utils/integration/apps';
import { withPlainDigits } from '@/utils/integration/form_checks';
import type { CatalogueText } from '@/utils/server/client_error';
import { ensureString, fieldsOf, secureGetFromRecord } from '@/utils/values';
import { type CommandPlace, databaseOf, getAppContext } from './command_place';
import { CallErrors, ChoiceErrors } from './messages';
import type { Parse, TypedText } from './parse';

const { BOOL, CHANNEL, DYNAMIC_SELECT, STATIC_SELECT, TEXT, USER } = AppFieldTypes;

/**
 * Exactly one of the two is set, so a check of creq also settles the type of errorMessage.
 */
export type ComposedCall =
  { creq: AppCallRequest; errorMessage?: undefined } | { creq?: undefined; errorMessage: string };

/** Gives the request for a submission or a lookup, with all values read so far. */
export async function composeCallRequest(place: CommandPlace, parsed: Parse, call?: AppCall): Promise<ComposedCall> {
  if (!parsed.binding) return { errorMessage: place.intl.formatMessage(CallErrors.MISSING_BINDING) };
  // A lookup comes here with the field's own call, which a form may lack.
  if (!call) return { errorMessage: place.intl.formatMessage(CallErrors.MISSING_SUBMIT) };
  const { values, errorMessage } = await expandOptions(place, parsed);
  // One invalid choice is enough to give up the request, before the context is gathered.
  if (errorMessage) return { errorMessage };
  return {
    creq: createCallRequest(call, await getAppContext(place, parsed.binding), { values, rawCommand: parsed.command }),
  };
}

/** The required fields without a value. An empty list counts as a value, an empty text doesn't. */
export const getMissingFields = ({ resolvedForm, values }: Parse): AppField[] =>
  resolvedForm?.fields?.filter(({ is_required, name }) => is_required && name && !values.get(name)) ?? [];

/** Adds default and read-only values to the parsed values, in the form in which a user would have typed them. */
export async function addDefaultAndReadOnlyValues(place: CommandPlace, { resolvedForm, values }: Parse): Promise<void> {
  // The fields are handled at the same time, and each writes just its own name into the map of the
  // parse. The order in which they finish doesn't matter, because expandOptions follows the order
  // of the form.
  const adding = (resolvedForm?.fields ?? []).map(async (field) => {
    // A typed value beats a default, but a read-only value replaces whatever is there. A default
    // of false or "" adds nothing.
    if (!field.name || !field.value || (values.has(field.name) && !field.readonly)) return;
    const text = await defaultAsText(place, field);
    if (text) values.set(field.name, text);
  });
  await Promise.all(adding);
}

async function defaultAsText(place: CommandPlace, { type, value }: AppField): Promise<TypedText | undefined> {
  if (type === TEXT) return ensureString(value);
  // The text "true" or "false" is turned back into a boolean by expand.
  if (type === BOOL) return String(isSwitchedOn(value));
  if (!Array.isArray(value)) return choiceAsText(place, type, value);
  const texts = await Promise.all(value.map((option) => choiceAsText(place, type, option)));
  // Options that can't be turned into text, such as a user who isn't found, are left out of the
  // list.
  const found = texts.filter((text) => text !== undefined);
  // An empty list would count as a value in getMissingFields, so a required field with no usable
  // default gives undefined and is still reported as missing.
  return found.length ? found : undefined;
}

/**
 * Users and channels are stored as ids but typed as names, so the id is looked up here, and choose
 * later turns the name back into an id. Selects are typed by their value, which needs no lookup.
 * Other types give undefined.
 */
async function choiceAsText(place: CommandPlace, type: string | undefined, option: unknown) {
  const chosen = ensureString(fieldsOf(option).value);
  if (!chosen) return undefined;
  if (type === USER) return usernameOf(place, chosen);
  if (type === CHANNEL) return channelNameOf(place, chosen);
  return type === STATIC_SELECT || type === DYNAMIC_SELECT ? chosen : undefined;
}

async function usernameOf({ serverUrl }: CommandPlace, id: string) {
  const { users, existingUsers } = await fetchUsersByIds(serverUrl, [id]);
  // The user may be in either list, depending on whether the record was there before. In neither,
  // the name is undefined.
  return (users?.[0] ?? existingUsers?.[0])?.username;
}

async function channelNameOf(place: CommandPlace, id: string) {
  const database = databaseOf(place);
  // Without a database, stored is undefined and the server is asked instead.
  const stored = database && (await getChannelById(database, id));
  return (stored ?? (await fetchChannelById(place.serverUrl, id)).channel)?.name;
}

/**
 * Converts the parsed texts to booleans and options, without changing the parse. `errorMessage` has a line for each
 * field with an invalid choice, and is "" when all are valid.
 */
export async function expandOptions(place: CommandPlace, { resolvedForm, values: texts }: Parse) {
  // The form's fields lead, so a parsed value whose name isn't in the form is dropped. The check
  // is for undefined because an empty text must still go through.
  const expanding = (resolvedForm?.fields ?? []).flatMap((field) => {
    const { name = '' } = field;
    const text = texts.get(name);
    return text === undefined ? [] : expand(place, field, text).then((expanded) => ({ name, ...expanded }));
  });
  // The results keep the order of the form, and so do the lines of the error message.
  const fields = await Promise.all(expanding);
  return {
    values: Object.fromEntries(
      fields.flatMap(({ name, value }) => (value === undefined ? [] : [[name, value] as const])),
    ),
    errorMessage: fields.map(({ error }) => (error ? `${error}\n` : '')).join(''),
  };
}

/**
 * Both can be set: a repeated choice gives the options together with an error, while an unknown
 * one gives just the error.
 */
interface Expanded {
  value?: AppFormValue;
  error?: string;
}

async function expand(place: CommandPlace, field: AppField, text: TypedText): Promise<Expanded> {
  // A flag at the very end, as in "/cmd --days", leaves an empty text. It is passed on as it is,
  // without a search for a choice with no name. An empty list isn't falsy and goes on to choose.
  if (!text) return { value: text };
  if (field.type === BOOL) return { value: isSwitchedOn(text) };
  const choice = secureGetFromRecord(CHOICES, field.type ?? '');
  // A single text becomes a list of one, so choose has one form to deal with. Types without an
  // entry in CHOICES keep their text.
  return choice
    ? choose(place, field, { words: [text].flat(), choice })
    : { value: withPlainDigits(field.subtype, text) };
}

async function choose(
  place: CommandPlace,
  field: AppField,
  { words, choice }: { words: string[]; choice: Choice },
): Promise<Expanded> {
  const { sigil, find, unknown, repeated } = choice;
  const options: AppSelectOption[] = [];
  let error: string | undefined;
  // The words are looked up one after the other, so the first unknown one in typed order ends the
  // loop and is the one reported.
  for (const word of words) {
    const name = sigil && word.startsWith(sigil) ? word.slice(1) : word;
    const complain = (text: CatalogueText) => place.intl.formatMessage(text, { fieldName: field.name, option: name });
    const option = await find(name, field, place);
    if (!option) return { error: complain(unknown) };
    if (options.some(({ value }) => value === option.value)) error = complain(repeated);
    options.push(option);
  }
  // A default can be a list even for a field with one choice, and then its first option counts.
  return { value: field.multiselect ? options : options[0], error };
}

/** Converts a typed name into an option. */
interface Choice {
  /** A character that users may type before the name. */
  sigil?: string;
  /**
   * Undefined means that there is no such choice, and choose then reports the unknown text.
   */
  find: (name: string, field: AppField, place: CommandPlace) => Promise<AppSelectOption | undefined>;
  unknown: CatalogueText;
  repeated: CatalogueText;
}

const OF_OPTIONS = { unknown: ChoiceErrors.UNKNOWN_OPTION, repeated: ChoiceErrors.SAME_OPTION };

/**
 * Static options are matched by exact value, not by label, which is also what a suggestion
 * inserts. Dynamic options aren't in the form, so whatever was typed is accepted as both label and
 * value.
 */
const CHOICES: Record<string, Choice> = {
  [STATIC_SELECT]: { ...OF_OPTIONS, find: async (name, { options }) => options?.find(({ value }) => value === name) },
  [DYNAMIC_SELECT]: { ...OF_OPTIONS, find: async (name) => ({ label: name, value: name }) },
  [USER]: { sigil: '@', find: findUser, unknown: ChoiceErrors.UNKNOWN_USER, repeated: ChoiceErrors.SAME_USER },
  [CHANNEL]: {
    sigil: '~',
    find: findChannel,
    unknown: ChoiceErrors.UNKNOWN_CHANNEL,
    repeated: ChoiceErrors.SAME_CHANNEL,
  },
};

async function findUser(username: string, _field: AppField, place: CommandPlace) {
  // This has to finish before the query, which reads just the database. Its own result isn't used.
  await fetchUsersByUsernames(place.serverUrl, [username]); // only asks the server for users who aren't stored
  const database = databaseOf(place);
  // Without a database no user is found, and the name is reported as unknown.
  const [user] = database ? await queryUsersByUsername(database, [username]).fetch() : [];
  return user && { label: user.username, value: user.id };
}

/**
 * The name is looked up within the current team, first in the database and then on the server. The
 * two records spell the display name differently, hence the two ways to build the option.
 */
async function findChannel(name: string, _field: AppField, place: CommandPlace) {
  const database = databaseOf(place);
  const stored = database && (await getChannelByName(database, place.teamID, name));
  if (stored) return { label: stored.displayName, value: stored.id };
  const { channel } = await fetchChannelByName(place.serverUrl, place.teamID, { channelName: name });
  return channel && { label: channel.display_name, value: channel.id };
}
