export interface ApiCommand {
  id: string;
  trigger: string;
  display_name: string;
  description?: string;
  auto_complete: boolean;
  auto_complete_hint: string;
  auto_complete_desc: string;
  icon_url?: string;
  autocomplete_icon_data?: string;
  team_id?: string;
  creator_id?: string;
  url?: string;
  method?: string;
  create_at?: number;
  update_at?: number;
  delete_at?: number;
}

/** What is sent along with a slash command. */
export interface CommandArgs {
  channel_id: string;
  team_id?: string;
  root_id?: string;
  parent_id?: string;
}

export interface CommandResponse {
  /** The id by which an integration opens a dialog in answer to this command. */
  trigger_id?: string;
  goto_location?: string;
}

/** One line of the list under a command being typed. */
export interface ApiCommandSuggestion {
  Complete: string;
  Suggestion: string;
  Hint: string;
  Description: string;
  IconData: string;
}

export interface ApiPostActionResponse {
  status?: string;
  trigger_id?: string;
}

export interface InteractiveDialogConfig {
  trigger_id: string;
  /** The integration's address, which goes back to the server with every submission. */
  url: string;
  dialog: ApiDialog;
}

export interface ApiDialog {
  callback_id?: string;
  title: string;
  introduction_text?: string;
  icon_url?: string;
  elements?: ApiDialogElement[];
  submit_label?: string;
  notify_on_cancel?: boolean;
  state?: string;
}

interface ApiDialogElement {
  name: string;
  display_name: string;
  type: 'bool' | 'radio' | 'select' | 'text' | 'textarea';
  subtype?: string;
  default?: string | boolean;
  placeholder?: string;
  help_text?: string;
  optional?: boolean;
  min_length?: number;
  max_length?: number;
  data_source?: 'channels' | 'users' | '';
  options?: DialogOption[];
}

export interface DialogOption {
  text: string;
  value: string;
}

/** The channel, team and thread of the command or the post that asked for a dialog. */
export type ApiDialogPlace = Pick<CommandArgs, 'channel_id' | 'team_id' | 'root_id'>;

export interface ApiDialogSubmission extends ApiDialogPlace {
  url: string;
  callback_id?: string;
  state?: string;
  /** The values by the names of the dialog's elements. */
  submission?: Record<string, unknown>;
  cancelled?: boolean;
}

export interface ApiDialogSubmissionResponse {
  error?: string;
  /** What is wrong with each element, by the element's name. */
  errors?: Record<string, string>;
}

/** A card that an integration puts under a message. */
export interface MessageAttachment {
  /** The text for clients that can't draw cards. */
  fallback?: string;
  /** The colour of the card's left edge: "#…", or the name of a status colour. */
  color?: string;
  pretext?: string;
  author_name?: string;
  author_link?: string;
  author_icon?: string;
  title?: string;
  title_link?: string;
  text?: string;
  image_url?: string;
  thumb_url?: string;
  footer?: string;
  footer_icon?: string;
  fields?: MessageAttachmentField[] | null;
  actions?: PostAction[];
}

export interface MessageAttachmentField {
  title?: string;
  value?: unknown;
  /** A short field shares its row with a short one beside it. */
  short?: boolean;
}

/** A button or a menu on a card. */
export interface PostAction {
  id?: string;
  name?: string;
  /** "select" for a menu. */
  type?: string;
  /** A button's colour. */
  style?: string;
  /** Where a menu's options come from: "users" or "channels". Without a source it has `options`. */
  data_source?: string;
  default_option?: string;
  /** Returned to the integration when the button is pressed. */
  cookie?: string;
  disabled?: boolean;
  options?: PostActionOption[];
}

export type PostActionOption = Partial<DialogOption>;
