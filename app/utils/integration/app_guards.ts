/** Checks that data from a post or an app's answer has the types that the app expects. */
import type { AppBinding, AppCall, AppExpand, AppField, AppForm, AppFormValue, AppSelectOption } from '@/types/app';
import { isFlag, isNumber, isText, listOf, shapeOf } from '@/utils/shape';
import { isRecord } from '@/utils/values';

export const isAppExpand = shapeOf<AppExpand>({
  app: isText,
  acting_user: isText,
  channel: isText,
  config: isText,
  mentioned: isText,
  parent_post: isText,
  post: isText,
  root_post: isText,
  team: isText,
  user: isText,
});

export const isAppCall = shapeOf<AppCall>({ path: isText, expand: isAppExpand });

export const isAppSelectOption = shapeOf<AppSelectOption>({ label: isText, value: isText, icon_data: isText });

export const isAppFormValue = (value: unknown): value is AppFormValue =>
  value === null || isText(value) || isFlag(value) || Array.isArray(value) || isAppSelectOption(value);

export const isAppField = shapeOf<AppField>({
  name: isText,
  type: isText,
  description: isText,
  label: isText,
  hint: isText,
  modal_label: isText,
  subtype: isText,
  is_required: isFlag,
  readonly: isFlag,
  refresh: isFlag,
  multiselect: isFlag,
  position: isNumber,
  min_length: isNumber,
  max_length: isNumber,
  value: isAppFormValue,
  options: listOf(isAppSelectOption),
  lookup: isAppCall,
});

export const isAppForm = shapeOf<AppForm>({
  title: isText,
  header: isText,
  footer: isText,
  icon: isText,
  submit_buttons: isText,
  cancel_button: isFlag,
  submit_on_cancel: isFlag,
  fields: listOf(isAppField),
  source: isAppCall,
  submit: isAppCall,
  depends_on: listOf(isText),
});

export const isAppBinding: (value: unknown) => value is AppBinding = shapeOf<AppBinding>({
  app_id: isText,
  label: isText,
  location: isText,
  icon: isText,
  hint: isText,
  description: isText,
  role_id: isText,
  depends_on_team: isFlag,
  depends_on_channel: isFlag,
  depends_on_user: isFlag,
  depends_on_post: isFlag,
  bindings: (bindings) => listOf(isAppBinding)(bindings),
  form: isAppForm,
  submit: isAppCall,
});

/** Keeps the well-formed bindings at each level, so that a broken one doesn't take the others with it. */
export const readBindings = (list: readonly unknown[]): AppBinding[] =>
  list
    .filter(isRecord)
    .map(({ bindings, ...own }): unknown =>
      Array.isArray(bindings) ? { ...own, bindings: readBindings(bindings) } : own,
    )
    .filter(isAppBinding);
