/*
 * Lays out a form's fields in a scroller and leads the user to what a check has found wrong. The
 * parent owns the values and the errors, and a new `errors` object stands for a new check.
 * `FormFrame` remembers the values of that moment, works out which errors still hold and hands
 * them to `renderField`. After the rows are in the document, `useScrollToError` scrolls to the
 * first faulty one and focuses it.
 */
import {
  KeyboardAwareScrollView,
  type KeyboardAwareScrollViewHandle,
} from '@platform/react_native/KeyboardAwareScrollView';
import { isTyping } from '@platform/react_native/keyboard';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { View } from 'react-native';
import { COLUMN } from '@/constants/view';
import { useSafeAreaInsets } from '@/hooks/device';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';
import { secureGetFromRecord } from '@/utils/values';
import { DialogIntroductionText } from './DialogIntroductionText';
import type { FormErrors } from './form_errors';

interface Props<Field> {
  componentId: string;
  testID: string;
  /** Whenever this is a new object, the form scrolls to the first error, whose field takes the focus. */
  errors: FormErrors;
  /** What the fields hold. The error of a field goes once that has changed. */
  values: Readonly<Record<string, unknown>>;
  renderTopError: (text: string) => ReactNode;
  introduction?: string;
  /**
   * Their order decides which error is the first. The names must be unique, as they are React keys
   * and also lead to the values, errors and rows.
   */
  fields: readonly Field[];
  renderField: (field: Field, errorText?: string) => ReactNode;
  /** Is drawn below the fields. */
  children?: ReactNode;
}

const MARGIN = 20;

/** The screen of a form that an integration or an app has sent. */
export function FormFrame<Field extends { name: string }>({ errors, values, fields, ...props }: Props<Field>) {
  const styles = getStyleSheet(useTheme());
  const { left, right, bottom } = useSafeAreaInsets();
  // The values as they were when `errors` arrived. Setting state during the render makes React
  // render again at once, before the effects run. The parent must keep the same `errors` object
  // between checks, or typing would renew this snapshot and the errors would stay.
  const [checked, setChecked] = useState({ errors, values });
  if (checked.errors !== errors) setChecked({ errors, values });
  // Compares by identity. If 'ab' was faulty, typing 'abc' hides the error, and going back to 'ab'
  // shows it again.
  const errorOf = ({ name }: Field) =>
    values[name] === checked.values[name] ? secureGetFromRecord(errors.fields, name) : undefined;
  const { scroller, keepRow } = useScrollToError(errors, fields.find(errorOf)?.name);
  return (
    <View
      nativeID={SecurityManagerSingleton.getShieldScreenId(props.componentId)}
      style={[styles.screen, { paddingBottom: bottom, paddingLeft: left, paddingRight: right }]}
      testID={props.testID}
    >
      <KeyboardAwareScrollView
        bounces={false}
        contentContainerStyle={styles.content}
        enableResetScrollToCoords={false}
        extraScrollHeight={48}
        keyboardShouldPersistTaps="handled"
        ref={scroller}
      >
        {errors.top ? <View style={styles.error}>{props.renderTopError(errors.top)}</View> : null}
        {props.introduction ? <DialogIntroductionText value={props.introduction} /> : null}
        {fields.map((field) => (
          <View key={field.name} ref={(row) => keepRow(field.name, row)} style={styles.row}>
            {props.renderField(field, errorOf(field))}
          </View>
        ))}
        {props.children}
      </KeyboardAwareScrollView>
    </View>
  );
}

function useScrollToError(errors: FormErrors, firstFaulty?: string) {
  const scroller = useRef<KeyboardAwareScrollViewHandle>(null);
  // Filled by the rows' refs, which React sets before it runs effects. A removed row leaves null,
  // which the `instanceof` checks below pass over.
  const rows = useRef(new Map<string | undefined, unknown>());
  // biome-ignore lint/correctness/useExhaustiveDependencies: it only scrolls for new errors.
  useEffect(() => {
    // With an error at the top, the form scrolls there, but the first faulty field still takes the
    // focus. Otherwise a row at 300 is scrolled to 280, which leaves a margin above it.
    const row = rows.current.get(firstFaulty);
    if (errors.top) scroller.current?.scrollToPosition(0, 0);
    else if (row instanceof HTMLElement) scroller.current?.scrollToPosition(0, row.offsetTop - MARGIN);
    // Whoever has gone on typing meanwhile keeps the focus.
    if (row instanceof HTMLElement && !isTyping()) focusFirstIn(row);
  }, [errors]);
  return { scroller, keepRow: (name: string, row: unknown) => void rows.current.set(name, row) };
}

/**
 * Takes the first match in document order, not in the order of the selectors. `preventScroll`
 * keeps the browser from undoing the scroll position that was just set.
 */
const focusFirstIn = (row: HTMLElement) =>
  row.querySelector<HTMLElement>('input, textarea, button, [tabindex="0"]')?.focus({ preventScroll: true });

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, errorTextColor }) => ({
  screen: { backgroundColor: centerChannelBg, flex: 1 },
  content: { ...COLUMN, padding: MARGIN },
  error: { backgroundColor: changeOpacity(errorTextColor, 0.08), borderRadius: 4, marginBottom: MARGIN, padding: 12 },
  row: { marginBottom: 8 },
}));
