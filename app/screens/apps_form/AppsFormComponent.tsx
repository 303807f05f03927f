/*
 * Draws one form of an app from the values and errors it is given, and keeps no form state itself.
 * FormFrame gets the fields to draw and a function that turns each into an AppsFormField with its
 * current value and error text. The field that submit_buttons names isn't among them: its options
 * become the buttons below the form. Changes, lookups and presses all go back to the caller
 * through the props.
 */
import { View } from 'react-native';
import { Button } from '@/components/Button';
import { FormFrame } from '@/components/form/FormFrame';
import { FormText } from '@/components/form/FormText';
import type { FormErrors } from '@/components/form/form_errors';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { AppForm } from '@/types/app';
import { secureGetFromRecord } from '@/utils/values';
import { AppsFormField, type AppsFormFieldProps } from './AppsFormField';
import { type AppFormValues, drawnFieldsOf, submitButtonsOf } from './form_fields';

interface Props extends Pick<AppsFormFieldProps, 'onChange' | 'performLookup' | 'teamId'> {
  componentId: string;
  form: AppForm;
  values: AppFormValues;
  errors: FormErrors;
  isSubmitting: boolean;
  /** Called with the value of the submit button that was pressed. */
  onSubmit: (button: string) => void;
}

/**
 * A button reports its option's value, or the label if the value is missing or empty, while its
 * text falls back the other way round. The option { value: 'book' } thus reads "book" and reports
 * "book". What remains in `handlers` goes to each field as it is.
 */
export function AppsFormComponent({ componentId, form, values, errors, isSubmitting, onSubmit, ...handlers }: Props) {
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  return (
    <FormFrame
      componentId={componentId}
      errors={errors}
      fields={drawnFieldsOf(form)}
      introduction={form.header}
      renderField={(field, errorText) => (
        <AppsFormField
          {...handlers}
          errorText={errorText}
          field={field}
          name={field.name}
          value={secureGetFromRecord(values, field.name)}
        />
      )}
      renderTopError={(text) => (
        <View role="alert">
          <FormText style={styles.error} value={text} />
        </View>
      )}
      testID="app_form.screen"
      values={values}
    >
      {submitButtonsOf(form).map(({ label = '', value = '' }) => (
        <Button
          key={value || label}
          buttonContainerStyle={styles.button}
          disabled={isSubmitting}
          emphasis="primary"
          onPress={() => onSubmit(value || label)}
          size="lg"
          text={label || value}
          theme={theme}
        />
      ))}
    </FormFrame>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ errorTextColor }) => ({
  error: { ...typography('Body', 100), color: errorTextColor },
  button: { marginTop: 12 },
}));
