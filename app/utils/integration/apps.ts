/** Drops what apps offer but nobody could use, and builds the requests to apps. */
import { AppBindingLocations, AppCallResponseTypes, AppFieldTypes } from '@/constants/apps';
import type {
  AppBinding,
  AppCall,
  AppCallRequest,
  AppCallResponse,
  AppContext,
  AppExpand,
  AppField,
  AppForm,
  AppSelectOption,
} from '@/types/app';
import { generateId } from '@/utils/identifier';

const { CHANNEL_HEADER_ICON, COMMAND, IN_POST, POST_MENU_ITEM } = AppBindingLocations;

const BLANK = /[ \t]/;

/** Cleans the top-level bindings, and keeps those that still have sub-bindings. Changes them as `cleanBinding` does. */
export const validateBindings = (bindings?: readonly AppBinding[] | null): AppBinding[] =>
  [POST_MENU_ITEM, CHANNEL_HEADER_ICON, COMMAND]
    .flatMap((top) => (bindings ?? []).filter(({ location }) => location === top).map((one) => cleanBinding(one, top)))
    .filter((binding) => binding.bindings?.length);

/**
 * Completes the sub-bindings, makes the `location` of each a path from the top, and drops those that can't be offered
 * at `topLocation`. It changes the binding itself, and each further call makes the paths longer: pass a copy if you
 * keep the original.
 */
export function cleanBinding<Binding extends AppBinding | undefined>(binding: Binding, topLocation: string): Binding {
  if (!binding?.bindings) return binding;
  const taken = new Set<string>();
  binding.bindings = binding.bindings.filter((sub) => {
    sub.app_id ||= binding.app_id;
    sub.label ||= binding.label || sub.location || '';
    sub.location = `${binding.location ?? ''}/${sub.location || generateId()}`;
    const isKept = Boolean(sub.app_id) && isLabelFit(sub.label, topLocation, taken) && cleanTarget(sub, topLocation);
    if (isKept) taken.add(sub.label);
    return isKept;
  });
  return binding;
}

function isLabelFit(label: string, topLocation: string, taken: ReadonlySet<string>) {
  if (!label.trim()) return false;
  if (topLocation === COMMAND) return !BLANK.test(label) && !taken.has(label);
  return topLocation !== IN_POST || !taken.has(label);
}

/** Cleans the sub-bindings or the form. Returns whether the binding leads to exactly one thing that can be used. */
function cleanTarget(binding: AppBinding, topLocation: string) {
  const { bindings, form, submit } = binding;
  if ([bindings?.length, form, submit].filter(Boolean).length !== 1) return false;
  if (submit) return true;
  if (!form) return Boolean(cleanBinding(binding, topLocation).bindings?.length);
  cleanForm(form);
  return Boolean(form.submit || form.source);
}

/** Drops the fields that can't be filled in or can't be named in a command. Changes the form itself. */
export function cleanForm(form?: AppForm) {
  if (!form?.fields) return;
  const taken = new Set<string>();
  form.fields = form.fields.filter((field) => {
    const { name = '' } = field;
    const label = field.label || name;
    if (!name || BLANK.test(name + label) || taken.has(label) || !cleanChoices(field)) return false;
    taken.add(label);
    return true;
  });
}

/** Drops the useless options of a select field. Returns false if nothing remains to choose from. */
function cleanChoices(field: AppField) {
  if (field.type === AppFieldTypes.DYNAMIC_SELECT) return Boolean(field.lookup);
  if (field.type !== AppFieldTypes.STATIC_SELECT) return true;
  const labels = new Set<string>();
  const values = new Set<string>();
  field.options = (field.options ?? []).filter((option) => {
    const label = option.label || option.value;
    const value = option.value || option.label;
    if (!label || !value || labels.has(label) || values.has(value)) return false;
    labels.add(label);
    values.add(value);
    return true;
  });
  return field.options.length > 0;
}

/** For `filter`: whether an option from a lookup has a value. */
export const filterEmptyOptions = ({ value }: AppSelectOption) => /[^ \t]/.test(value ?? '');

/** Reads the value of a boolean field, which apps also send as the text "true" in any case. */
export const isSwitchedOn = (value: unknown) =>
  value === true || (typeof value === 'string' && value.toLowerCase() === 'true');

/** Tells an app which of its entries was chosen, and where. */
export const createCallContext = (
  { app_id, location }: AppBinding,
  { channel_id, team_id, post_id, root_id }: AppContext,
): AppContext => ({ app_id, location, channel_id, team_id, post_id, root_id });

interface CreateCallRequestOptions {
  defaultExpand?: AppExpand;
  values?: AppCallRequest['values'];
  rawCommand?: string;
}

export const createCallRequest = (
  call: AppCall,
  context: AppContext,
  { defaultExpand = {}, values, rawCommand }: CreateCallRequestOptions = {},
): AppCallRequest => ({
  ...call,
  context,
  values,
  expand: { ...defaultExpand, ...call.expand },
  raw_command: rawCommand,
});

export const makeCallErrorResponse = (text: string): AppCallResponse => ({ type: AppCallResponseTypes.ERROR, text });
