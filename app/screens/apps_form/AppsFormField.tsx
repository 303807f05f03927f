/*
 * Picks the input for a field by its type and translates between the app's values and those the
 * inputs use. Selects need this most: the app's options have a label and a value, the selector's
 * have a text and a value, and the two converters below lead from one to the other. Nothing is
 * stored here; a change goes straight to onChange under the field's name, and the new value comes
 * back through the props.
 */
import { View } from 'react-native';
import { AutoCompleteSelector } from '@/components/form/AutoCompleteSelector';
import { BoolSetting } from '@/components/form/BoolSetting';
import { FormText } from '@/components/form/FormText';
import { TextSetting } from '@/components/form/TextSetting';
import { View as ViewConstants } from '@/constants';
import { AppFieldTypes, SelectableAppFieldTypes } from '@/constants/apps';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { AppField, AppFormValue, AppSelectOption } from '@/types/app';
import type { DialogOption } from '@/types/integration';
import { isAppSelectOption } from '@/utils/integration/app_guards';
import { lengthLimit, selectKeyboardType } from '@/utils/integration/form_checks';
import { filterOptions } from '@/utils/integration/integration';
import { ensureString } from '@/utils/values';

export interface AppsFormFieldProps {
  field: AppField;
  name: string;
  value?: AppFormValue;
  errorText?: string;
  /** The team that the form belongs to. */
  teamId?: string;
  /**
   * The value is in the app's own shape: a string, a boolean, one option with label and value, or
   * a list of such options for a multiselect.
   */
  onChange: (name: string, value: AppFormValue) => void;
  performLookup: (name: string, term: string) => Promise<AppSelectOption[]>;
}

const { BOOL, CHANNEL, DYNAMIC_SELECT, MARKDOWN, STATIC_SELECT, TEXT, USER } = AppFieldTypes;

/** Draws one field of an app's form, or nothing for a field of an unknown type. */
export function AppsFormField(props: AppsFormFieldProps) {
  const { field, name, value, onChange } = props;
  const { type = '', subtype, description } = field;
  const report = (changed: AppFormValue) => onChange(name, changed);
  if (SelectableAppFieldTypes.includes(type)) return <SelectField {...props} />;
  // Only `true` itself switches it on, so a field without a value is drawn as off.
  if (type === BOOL) return <BoolSetting {...commonSettings(props)} onChange={report} value={value === true} />;
  // Without a description there is nothing to show, and such a field falls through to the null
  // below.
  if (type === MARKDOWN && description) return <Remark text={description} />;
  if (type !== TEXT) return null;
  return (
    <TextSetting
      {...commonSettings(props)}
      keyboardType={selectKeyboardType(subtype)}
      maxLength={lengthLimit(field.max_length, { isMultiline: subtype === 'textarea' })}
      multiline={subtype === 'textarea'}
      onChange={report}
      secureTextEntry={subtype === 'password'}
      value={ensureString(value)}
    />
  );
}

/**
 * The settings that all inputs share. A field is optional unless is_required is set, and
 * modal_label wins over label if both are given.
 */
const commonSettings = ({ field, name, errorText }: AppsFormFieldProps) => ({
  disabled: field.readonly,
  errorText,
  helpText: field.description,
  label: field.modal_label || field.label,
  optional: !field.is_required,
  placeholder: field.hint,
  testID: `AppFormElement.${name}`,
});

function SelectField(props: AppsFormFieldProps) {
  const { field, name, value, teamId, onChange, performLookup } = props;
  // A single choice and a list both end up as one list here, so `selected` can be an array in
  // either case. The value 'b7' first becomes { value: 'b7' } and then { text: '', value: 'b7' },
  // which is what filterOptions gets.
  const chosen = toDialogOptions(optionsIn(value));
  const isDynamic = field.type === DYNAMIC_SELECT;
  // A dynamic select has no fixed options, so below it gets the chosen ones instead, which carry
  // the texts for what is selected. Selects of users and channels get no options at all, only a
  // data source.
  const fixed = field.type === STATIC_SELECT ? toDialogOptions(field.options) : undefined;
  // A failed lookup isn't caught, so the selector receives the rejection and with it the reason.
  const lookUp = async (term = '') => toDialogOptions(await performLookup(name, term));
  return (
    <AutoCompleteSelector
      {...commonSettings(props)}
      dataSource={selectDataSource(field.type)}
      getDynamicOptions={isDynamic ? lookUp : undefined}
      isMultiselect={field.multiselect}
      onSelected={(choice) =>
        onChange(
          name,
          Array.isArray(choice) ? choice.map(dialogOptionToAppSelectOption) : dialogOptionToAppSelectOption(choice),
        )
      }
      options={isDynamic ? chosen : fixed}
      teamId={teamId}
      roundedBorders={false}
      selected={chosen.map((option) => option.value)}
    />
  );
}

export function selectDataSource(type?: string) {
  if (type === USER) return ViewConstants.DATA_SOURCE_USERS;
  if (type === CHANNEL) return ViewConstants.DATA_SOURCE_CHANNELS;
  return type === DYNAMIC_SELECT ? ViewConstants.DATA_SOURCE_DYNAMIC : '';
}

/** The options that the value names. An app may give only an option's value, which then also serves as its text. */
const optionsIn = (value?: AppFormValue) =>
  [value]
    .flat()
    .map((one): unknown => (typeof one === 'string' ? { value: one } : one))
    .filter(isAppSelectOption);

const toDialogOptions = (options: readonly AppSelectOption[] = []) =>
  filterOptions(options.map(appSelectOptionToDialogOption)) ?? [];

/**
 * A missing label or value becomes an empty string, so the way back isn't exact: { value: 'b7' }
 * returns from the two converters as { label: '', value: 'b7' }.
 */
export const appSelectOptionToDialogOption = ({ label = '', value = '' }: AppSelectOption) => ({ text: label, value });

export const dialogOptionToAppSelectOption = ({ text, value }: DialogOption) => ({ label: text, value });

/**
 * Shows a text that takes no input. It has no place for an error, and fieldsAsElements accordingly
 * leaves markdown fields out of the checks.
 */
function Remark({ text }: { text: string }) {
  const styles = getStyleSheet(useTheme());
  return (
    <View style={styles.remark}>
      <FormText style={styles.text} value={text} />
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  remark: { marginBottom: 12 },
  text: { ...typography('Body', 100), color: centerChannelColor },
}));
