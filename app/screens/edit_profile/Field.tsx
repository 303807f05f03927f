/*
 * Draws the text inputs of the profile form and the notes that go with them. `Field` ties one
 * input to its `fieldKey`: typed text and presses of the return key travel up to the parent with
 * that key, and the value comes back down as a prop, since no text is kept here. `EmailField` puts
 * an explanation below the same input, and `DisabledFields` is a note without an input.
 */
import type { Ref } from 'react';
import { type TextInputProps, View } from 'react-native';
import { FloatingTextInput, type FloatingTextInputHandle } from '@/components/form/FloatingTextInput';
import { FormattedText } from '@/components/formatted/FormattedText';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { quietText } from '@/utils/theme/color';

interface Props extends Pick<TextInputProps, 'keyboardType' | 'maxLength' | 'returnKeyType'> {
  fieldKey: string;
  fieldRef: Ref<FloatingTextInputHandle>;
  label: string;
  value: string;
  isDisabled: boolean;
  error?: string;
  onTextChange: (fieldKey: string, text: string) => void;
  /** Called when the return key is pressed. */
  onFocusNextField: (fieldKey: string) => void;
}

/**
 * `input` carries the label, value, error and keyboard props. It is spread first, so the props
 * written after it win. With `submitBehavior="submit"` the return key reports a submit without
 * blurring the input, which leaves it to `onFocusNextField` to move the focus.
 */
export function Field({ fieldKey, fieldRef, isDisabled, onTextChange, onFocusNextField, ...input }: Props) {
  return (
    <FloatingTextInput
      {...input}
      ref={fieldRef}
      autoCapitalize="none"
      autoCorrect={false}
      submitBehavior="submit"
      editable={!isDisabled}
      onChangeText={(text) => onTextChange(fieldKey, text)}
      onSubmitEditing={() => onFocusNextField(fieldKey)}
      testID={`edit_profile_form.${fieldKey}`}
      theme={useTheme()}
    />
  );
}

const SERVICES = new Map([
  ['gitlab', 'GitLab'],
  ['google', 'Google Apps'],
  ['office365', 'Entra ID'],
  ['ldap', 'AD/LDAP'],
  ['saml', 'SAML'],
]);

const BY_SERVICE = {
  id: t('user.edit_profile.email.auth_service'),
  defaultMessage:
    'Login occurs through {service}. Email cannot be updated. Email address used for notifications is {email}.',
};
const ELSEWHERE = {
  id: t('user.edit_profile.email.web_client'),
  defaultMessage: 'Email must be updated using a web client or desktop application.',
};

/** The field for the e-mail address, with the reason why it can't be edited. */
export function EmailField({ authService, ...field }: Props & { authService: string }) {
  const styles = getStyleSheet(useTheme());
  // A service that isn't in the map gives undefined, and that selects `ELSEWHERE`. For 'ldap' the
  // note begins "Login occurs through AD/LDAP."
  const service = SERVICES.get(authService);
  return (
    <View style={styles.email}>
      <Field {...field} keyboardType="email-address" returnKeyType="next" />
      <FormattedText
        {...(service ? BY_SERVICE : ELSEWHERE)}
        values={{ service, email: field.value }}
        style={styles.note}
      />
    </View>
  );
}

/** For people who sign in through a provider. */
export function DisabledFields() {
  return (
    <FormattedText
      id={t('user.settings.general.field_handled_externally')}
      defaultMessage="Some fields below are handled through your login provider. If you want to change them, you’ll need to do so through your login provider."
      style={getStyleSheet(useTheme()).note}
    />
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  email: { gap: 4 },
  note: { ...typography('Body', 75), color: quietText(centerChannelColor) },
}));
