// What the server's apps and the app say to each other.

/** An entry that an app places in a menu, among the commands or in a post. */
export interface AppBinding {
  app_id?: string;
  label?: string;
  /** On a top-level binding, one of `AppBindingLocations`. */
  location?: string;
  icon?: string;
  hint?: string;
  description?: string;
  role_id?: string;
  depends_on_team?: boolean;
  depends_on_channel?: boolean;
  depends_on_user?: boolean;
  depends_on_post?: boolean;
  /** A further level of the menu. */
  bindings?: AppBinding[];
  /** The form that is shown when the entry is chosen. If it has a `source`, it is fetched first. */
  form?: AppForm;
  /** The call that is sent at once when the entry is chosen. */
  submit?: AppCall;
}

export interface AppForm {
  title?: string;
  header?: string;
  footer?: string;
  icon?: string;
  /** The name of the field whose options are drawn as the form's buttons. */
  submit_buttons?: string;
  cancel_button?: boolean;
  submit_on_cancel?: boolean;
  fields?: AppField[];
  /** The call that fetches the whole form, also after a change in a field with `refresh`. */
  source?: AppCall;
  submit?: AppCall;
  depends_on?: string[];
}

export interface AppField {
  name?: string;
  /** One of `AppFieldTypes`. */
  type?: string;
  is_required?: boolean;
  readonly?: boolean;
  value?: AppFormValue;
  description?: string;
  /** The field's name in a command, as in "--title". */
  label?: string;
  hint?: string;
  /** The place of an argument that a command gives without its name. */
  position?: number;
  /** The field's name in the form on screen. */
  modal_label?: string;
  /** Whether a change of the value fetches the form again. */
  refresh?: boolean;
  options?: AppSelectOption[];
  multiselect?: boolean;
  /** The call that fetches the options of a dynamic select. */
  lookup?: AppCall;
  subtype?: string;
  min_length?: number;
  max_length?: number;
}

export interface AppSelectOption {
  label?: string;
  value?: string;
  icon_data?: string;
}

export type AppFormValue = string | boolean | AppSelectOption | (string | AppSelectOption)[] | null;

export interface AppCall {
  path?: string;
  expand?: AppExpand;
}

/** How much of each record the server adds to the call: "" (the app's default), "none", "summary" or "all". */
export interface AppExpand {
  app?: string;
  acting_user?: string;
  channel?: string;
  config?: string;
  mentioned?: string;
  parent_post?: string;
  post?: string;
  root_post?: string;
  team?: string;
  user?: string;
}

export interface AppContext {
  app_id?: string;
  location?: string;
  channel_id?: string;
  team_id?: string;
  post_id?: string;
  root_id?: string;
  user_agent?: string;
  track_as_submit?: boolean;
}

export interface AppCallRequest extends AppCall {
  context: AppContext;
  /** The form's values by the names of its fields. */
  values?: Record<string, AppFormValue>;
  raw_command?: string;
  selected_field?: string;
  query?: string;
}

export interface AppCallResponse {
  /** One of `AppCallResponseTypes`. Without one it means "ok". */
  type?: string;
  text?: string;
  /** After a lookup its options; after an error, what is wrong with each field. */
  data?: { items?: AppSelectOption[]; errors?: Record<string, string>; [name: string]: unknown };
  form?: AppForm;
  navigate_to_url?: string;
  app_metadata?: { bot_user_id?: string };
}
