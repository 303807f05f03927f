import { Watchers } from '@platform/device/watchers';
import type { IntlShape } from 'react-intl';
import { type AppCallResult, appErrorText, doAppFetchForm, doAppLookup, doAppSubmit } from '@/actions/remote/apps';
import { explainRefusal, type FormErrors, findFieldErrors } from '@/components/form/form_errors';
import { AppCallResponseTypes } from '@/constants/apps';
import { getUnsavedForm } from '@/database/unsaved_text';
import type { UnsavedForm } from '@/hooks/use_unsaved_form';
import { t } from '@/i18n/messages';
import type { AppCall, AppCallResponse, AppContext, AppForm, AppFormValue, AppSelectOption } from '@/types/app';
import { isAppFormValue } from '@/utils/integration/app_guards';
import { createCallRequest, filterEmptyOptions, makeCallErrorResponse } from '@/utils/integration/apps';
import type { CatalogueText } from '@/utils/server/client_error';
import { fieldsOf, safeParseJSON } from '@/utils/values';
import {
  type AppFormValues,
  drawnFieldsOf,
  fieldsAsElements,
  initValues,
  toSubmission,
  withoutUnseen,
} from './form_fields';

interface Snapshot {
  form: AppForm;
  values: AppFormValues;
  errors: FormErrors;
  /** What was entered in this form, without passwords. */
  entered: AppFormValues;
  /** How many further forms the app has returned after submissions. */
  step: number;
}

const NO_ERRORS: FormErrors = {};

/**
 * The state of an app's form and the calls to the app. It is kept outside React, since it must go on working while the
 * screen that picks a field's value covers the form.
 */
export class AppFormState {
  #snapshot: Snapshot;
  readonly #watchers = new Watchers();
  /** Entered since the newest refresh was requested. Each refresh makes a new map, by which its answer is matched. */
  #enteredSince = new Map<string, AppFormValue>();
  /** Errors of a refresh or a lookup. They disappear when the next refresh or lookup succeeds. */
  #passingErrors = NO_ERRORS;
  #lookups = 0;

  readonly serverUrl: string;
  readonly intl: IntlShape;

  constructor(
    form: AppForm,
    readonly context: AppContext,
    { serverUrl, intl }: { serverUrl: string; intl: IntlShape },
  ) {
    this.serverUrl = serverUrl;
    this.intl = intl;
    this.#snapshot = { form, values: initValues(form), errors: NO_ERRORS, entered: {}, step: 0 };
    this.#enterAgain();
  }

  /** Names the form on screen among those that may be left behind. */
  get name() {
    const { app_id, channel_id, root_id, post_id } = this.context;
    return `app form ${JSON.stringify([app_id, channel_id, root_id, post_id, this.#snapshot.form.submit?.path])}`;
  }

  getSnapshot = () => this.#snapshot;

  subscribe = this.#watchers.watch;

  change = (name: string, chosen: AppFormValue) => {
    const field = this.#findField(name);
    const value = field && withoutUnseen(field, chosen); // the options may be others than when it was chosen
    if (!field || value === undefined) return;
    this.#enteredSince.set(name, value);
    const { entered, values } = this.#snapshot;
    const isSecret = field.subtype === 'password';
    this.#update({
      values: { ...values, [name]: value },
      entered: isSecret ? entered : { ...entered, [name]: value },
    });
    if (field.refresh) void this.#refresh(name);
  };

  /** Fetches the options of a dynamic select. Throws on failure; that of the newest lookup also shows at the field. */
  lookUp = async (name: string, query: string): Promise<AppSelectOption[]> => {
    const field = this.#findField(name);
    if (!field) return [];
    const turn = ++this.#lookups;
    const { data, error } = field.lookup
      ? await doAppLookup(this.serverUrl, { ...this.#request(field.lookup), selected_field: name, query }, this.intl)
      : this.#lacking(NO_LOOKUP);
    const failure = error && appErrorText(this.intl, error);
    if (turn === this.#lookups) this.#showPassing(failure ? { fields: { [name]: failure } } : undefined);
    if (failure) throw new Error(failure);
    return data?.data?.items?.filter(filterEmptyOptions) ?? [];
  };

  /** Returns the answer that ends the form. Undefined if the form stays open, with errors or with a next form. */
  async submit(button?: string, save: UnsavedForm['save'] = (send) => send()): Promise<AppCallResponse | undefined> {
    const { form, values, step } = this.#snapshot;
    const fields = findFieldErrors(fieldsAsElements(form), values, this.intl);
    this.#update({ errors: fields ? { fields } : NO_ERRORS });
    if (fields || !form.submit) return undefined;

    const pressed = button && form.submit_buttons ? { [form.submit_buttons]: button } : {};
    const request = this.#request(form.submit, { ...values, ...pressed });
    const { data, error } = await save(async () => {
      const result = await doAppSubmit(this.serverUrl, request, this.intl);
      return { ...result, reason: result.error?.text };
    });
    if (error) {
      this.#update({ errors: this.#explain(error) });
      return undefined;
    }
    if (data.type !== AppCallResponseTypes.FORM || !data.form) return data;
    this.#enteredSince = new Map(); // late refreshes of the previous form are ignored
    this.#update({ form: data.form, values: initValues(data.form), errors: NO_ERRORS, entered: {}, step: step + 1 });
    this.#enterAgain();
    return undefined;
  }

  /** Enters what the form held when it was carried off. */
  #enterAgain() {
    const leftBehind = safeParseJSON(getUnsavedForm(this.serverUrl, this.name));
    for (const [name, value] of Object.entries(fieldsOf(leftBehind)))
      if (isAppFormValue(value)) this.change(name, value);
  }

  async #refresh(selected_field: string) {
    const entered = new Map<string, AppFormValue>();
    this.#enteredSince = entered;
    const { source } = this.#snapshot.form;
    const { data, error } = source
      ? await doAppFetchForm(this.serverUrl, { ...this.#request(source), selected_field }, this.intl)
      : this.#lacking(NO_SOURCE);
    if (entered !== this.#enteredSince) return;
    if (data?.form) this.#update({ form: data.form, values: initValues(data.form, entered) });
    this.#showPassing(error && this.#explain(error));
  }

  #showPassing(errors = NO_ERRORS) {
    if (errors === NO_ERRORS && this.#snapshot.errors !== this.#passingErrors) return;
    this.#passingErrors = errors;
    this.#update({ errors });
  }

  #findField(name: string) {
    return drawnFieldsOf(this.#snapshot.form).find((field) => field.name === name);
  }

  #request(call: AppCall, values = this.#snapshot.values) {
    return createCallRequest(call, this.context, { values: toSubmission(this.#snapshot.form, values) });
  }

  #explain({ text, data }: AppCallResponse) {
    return explainRefusal({ top: text, fields: data?.errors }, fieldsAsElements(this.#snapshot.form), this.intl);
  }

  #lacking(call: CatalogueText): AppCallResult {
    const { formatMessage } = this.intl;
    return { error: makeCallErrorResponse(formatMessage(NOT_REFRESHED, { details: formatMessage(call) })) };
  }

  #update(changes: Partial<Snapshot>) {
    this.#snapshot = { ...this.#snapshot, ...changes };
    this.#watchers.tell();
  }
}

const NOT_REFRESHED = {
  id: t('apps.error.form.refresh'),
  defaultMessage: 'There has been an error fetching the select fields. Contact the app developer. Details: {details}',
};
const NO_LOOKUP = { id: t('apps.error.form.no_lookup'), defaultMessage: '`lookup` is not defined.' };
const NO_SOURCE = { id: t('apps.error.form.no_source'), defaultMessage: '`source` is not defined.' };
