/*
 * Puts chips into a `FloatingTextInput` and wraps it in a pressable area. The parent owns both the
 * chips and the text: this component only reports typing, submitting and removals, and draws what
 * comes back.
 */
import { type ComponentProps, useImperativeHandle, useRef } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { SelectedChip } from '@/components/user_list/SelectedChip';
import { FloatingTextInput, type FloatingTextInputHandle } from './FloatingTextInput';

type FieldProps = ComponentProps<typeof FloatingTextInput>;

/**
 * The four omitted props are set here from the chip props, so a caller can't pass them twice.
 */
interface Props extends Omit<FieldProps, 'chips' | 'onChangeText' | 'onSubmitEditing' | 'value'> {
  /** Duplicates are shown once. */
  chipsValues: readonly string[];
  textInputValue: string;
  onChipRemove: (value: string) => void;
  onTextInputChange: (text: string) => void;
  onTextInputSubmitted: () => void;
}

/** A field for several short values, shown as chips before the text. A press beside them focuses the text. */
export function FloatingTextChipsInput({
  ref,
  chipsValues,
  textInputValue,
  onChipRemove,
  onTextInputChange,
  onTextInputSubmitted,
  containerStyle,
  ...fieldProps
}: Props) {
  // The field's ref stays in here because a press on the area needs it too. The caller's ref gets
  // a handle that passes its calls on.
  const field = useRef<FloatingTextInputHandle>(null);
  useImperativeHandle(ref, () => ({
    focus: () => field.current?.focus(),
    blur: () => field.current?.blur(),
    isFocused: () => field.current?.isFocused() ?? false,
  }));
  // The values serve as React keys, which must be unique, hence the `Set`. It keeps the first
  // place of each: ['a', 'b', 'a'] gives the chips a and b.
  const chips = [...new Set(chipsValues)].map((value) => (
    <SelectedChip key={value} containerStyle={styles.chip} id={value} onRemove={onChipRemove} text={value} />
  ));
  return (
    <Pressable onPress={() => field.current?.focus()} style={containerStyle} tabIndex={-1}>
      <FloatingTextInput
        {...fieldProps}
        ref={field}
        chips={chips}
        onChangeText={onTextInputChange}
        onSubmitEditing={onTextInputSubmitted}
        value={textInputValue}
      />
    </Pressable>
  );
}

const styles = StyleSheet.create({ chip: { marginBottom: 0, marginRight: 0 } });
