/*
 * Draws one field of a dialog with the control that fits its type. The value comes from the
 * parent, and a change goes back through `onChange` together with the element's name, so nothing
 * is stored here.
 */
import { AutoCompleteSelector } from '@/components/form/AutoCompleteSelector';
import { BoolSetting } from '@/components/form/BoolSetting';
import { TextSetting } from '@/components/form/TextSetting';
import { lengthLimit, selectKeyboardType } from '@/utils/integration/form_checks';
import { ensureString } from '@/utils/values';
import type { DialogElementConfig, DialogValue } from './dialog_values';
import { RadioSetting } from './RadioSetting';

interface Props {
  element: DialogElementConfig;
  value?: DialogValue;
  errorText?: string;
  /** The team that the dialog belongs to. */
  teamId?: string;
  onChange: (name: string, value: DialogValue) => void;
}

export function DialogElement({ element, value, errorText, teamId, onChange }: Props) {
  const { name, type, subtype, optional, options, placeholder } = element;
  const testID = `InteractiveDialogElement.${name}`;
  // Split in two because a radio group takes only these props, while the other controls also get
  // `optional` and `placeholder`.
  const named = { errorText, helpText: element.help_text, label: element.display_name, testID };
  const field = { ...named, optional, placeholder };
  const report = (changed: DialogValue) => onChange(name, changed);
  const text = ensureString(value);
  switch (type) {
    case 'text':
    case 'textarea':
      return (
        <TextSetting
          {...field}
          keyboardType={type === 'textarea' ? 'default' : selectKeyboardType(subtype)}
          maxLength={lengthLimit(element.max_length, { isMultiline: type === 'textarea' })}
          multiline={type === 'textarea'}
          onChange={report}
          secureTextEntry={subtype === 'password'}
          value={text}
        />
      );
    case 'select':
      // The selector may report a list, but a dialog field holds one value, so arrays are ignored
      // and only the `value` of a choice is passed on.
      return (
        <AutoCompleteSelector
          {...field}
          dataSource={element.data_source}
          onSelected={(choice) => !Array.isArray(choice) && report(choice.value)}
          options={options}
          roundedBorders={false}
          selected={text}
          teamId={teamId}
        />
      );
    case 'radio':
      return <RadioSetting {...named} onChange={report} options={options} value={text} />;
    // Only a real `true` switches it on. A missing value or the string "true" shows as off.
    case 'bool':
      return <BoolSetting {...field} onChange={report} value={value === true} />;
    // An element of an unknown type is left out, and the rest of the dialog still appears.
    default:
      return null;
  }
}
