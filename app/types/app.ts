// What the server's apps and the app say to each other.

/** An entry that an app places in a menu, among the commands or in a post. */
export interface AppBinding {
  app_id?: string;
  label?: string;
  /** Of a top-level binding, one of `AppBindingLocations`. */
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
  /** Shown or fetched when the entry is chosen. */
  form?: AppForm;
  /** Called at once when the entry is chosen. */
  submit?: AppCall;
}

export interface AppForm {
  title?: string;
  header?: string;
  footer?: string;
  icon?: string;
  /** The field whose options become the buttons. */
  submit_buttons?: string;
  cancel_button?: boolean;
  submit_on_cancel?: boolean;
  fields?: AppField[];
  /** Gives the whole form, or a fresh one. */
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
  /** The name in commands. */
  label?: string;
  hint?: string;
  /** Of an argument without a name. */
  position?: number;
  /** The name in the form. */
  modal_label?: string;
  /** Whether a change fetches the form anew. */
  refresh?: boolean;
  options?: AppSelectOption[];
  multiselect?: boolean;
  /** Gives the options. */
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

export type AppFormValue = string | string[] | boolean | AppSelectOption | AppSelectOption[] | null;

export interface AppCall {
  path?: string;
  expand?: AppExpand;
}

/** How much of each record the server adds: one of `AppExpandLevels`. */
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
  /** By the field's name. */
  values?: Record<string, AppFormValue>;
  raw_command?: string;
  selected_field?: string;
  query?: string;
}

export interface AppCallResponse {
  /** One of `AppCallResponseTypes`; "ok" goes without saying. */
  type?: string;
  text?: string;
  /** The options of a lookup, or what is wrong with each field. */
  data?: { items?: AppSelectOption[]; errors?: Record<string, string>; [name: string]: unknown };
  form?: AppForm;
  navigate_to_url?: string;
  app_metadata?: { bot_user_id?: string };
}
