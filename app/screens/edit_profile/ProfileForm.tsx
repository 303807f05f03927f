/*
 * Lays out the profile form from a list of field descriptions and leads the focus through it. The
 * list is built anew on each render from `userInfo`, the sign-in service and the locks, and its
 * order decides both what is shown and where the return key goes. Edits leave through
 * `onUpdateField` and return as a new `userInfo`; only the handles of the inputs are kept here.
 */
import { useState } from 'react';
import { useIntl } from 'react-intl';
import { StyleSheet, View } from 'react-native';
import type { FloatingTextInputHandle } from '@/components/form/FloatingTextInput';
import type { UserModel } from '@/database/models/user';
import { getErrorMessage } from '@/utils/server/client_error';
import { DisabledFields, EmailField, Field } from './Field';
import { attributeFields, type Locks, type ProfileField, standardFields, type UserInfo } from './profile_fields';

interface Props extends Locks {
  currentUser: UserModel;
  userInfo: UserInfo;
  enableCustomAttributes: boolean;
  isTablet?: boolean;
  /** The error of the last attempt to save, shown under the username. */
  error?: unknown;
  onUpdateField: (fieldKey: string, value: string) => void;
  /** Called when the return key is pressed in the last field that can be edited. */
  submitUser: () => void;
}

export function ProfileForm({ currentUser, userInfo, error, onUpdateField, submitUser, ...props }: Props) {
  const intl = useIntl();
  const { refOf, focus } = useFieldRefs();
  const { authService } = currentUser;
  const fields = [
    ...standardFields(userInfo, authService, props),
    ...(props.enableCustomAttributes ? attributeFields(userInfo.customAttributes) : []),
  ];

  // Looks only at the fields after the current one and skips the disabled ones. If firstName is
  // editable and lastName, username and email are disabled, return in firstName goes to nickname.
  // When no editable field follows, the form is submitted.
  function onFocusNextField(fieldKey: string) {
    const later = fields.slice(fields.findIndex(({ key }) => key === fieldKey) + 1);
    const next = later.find(({ isDisabled }) => !isDisabled);
    if (next) return focus(next.key);
    submitUser();
  }

  function renderField({ key, label, ...field }: ProfileField) {
    const common = {
      ...field,
      fieldKey: key,
      fieldRef: refOf(key),
      label: typeof label === 'string' ? label : intl.formatMessage(label),
      onFocusNextField,
      onTextChange: onUpdateField,
    };
    // `renderField` gives the e-mail field no error and no return key type of its own, because
    // `EmailField` sets the latter itself.
    if (key === 'email') return <EmailField key={key} {...common} authService={authService} />;
    return (
      <Field
        key={key}
        {...common}
        error={key === 'username' && error ? getErrorMessage(error, intl) : undefined}
        returnKeyType={key === fields.at(-1)?.key ? 'done' : 'next'}
      />
    );
  }

  return (
    <View style={[styles.form, props.isTablet && styles.onTablet]}>
      {authService !== '' && <DisabledFields />}
      {fields.map(renderField)}
    </View>
  );
}

/**
 * Keeps the input handles by field key. The Map sits in state only to stay the same object across
 * renders; it is changed in place, so registering an input causes no render. React calls a ref
 * with null when it detaches, hence the null values and the `?.` in `focus`. `void` drops the Map
 * that `set` returns, so the ref callback returns nothing.
 */
function useFieldRefs() {
  const [inputs] = useState(() => new Map<string, FloatingTextInputHandle | null>());
  return {
    refOf: (key: string) => (input: FloatingTextInputHandle | null) => void inputs.set(key, input),
    focus: (key: string) => inputs.get(key)?.focus(),
  };
}

const styles = StyleSheet.create({
  form: { gap: 15, paddingBottom: 40, paddingHorizontal: 20 },
  onTablet: { paddingHorizontal: 42 },
});
