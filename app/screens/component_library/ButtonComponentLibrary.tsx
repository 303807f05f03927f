import { Alert, StyleSheet, View } from 'react-native';
import { Button } from '@/components/Button';
import { useTheme } from '@/theme/theme_context';
import { buildComponent } from './build_component';
import { useBooleanProp, useDropdownProp, useStringProp } from './property_pickers';

const SIZES = ['xs', 's', 'm', 'lg'];
const EMPHASES = ['primary', 'secondary', 'tertiary', 'link'];
const TYPES = ['default', 'destructive', 'inverted', 'disabled'];
const STATES = ['default', 'hover', 'active', 'focus'];

const onPress = () => Alert.alert('Button pressed!');

export function ButtonComponentLibrary() {
  const theme = useTheme();
  const [text, textField] = useStringProp('text', 'Some text', { multiline: false });
  const [disabled, disabledField] = useBooleanProp('disabled', { initial: false });
  const [size, sizes, sizePicker] = useDropdownProp('size', 'm', { values: SIZES, allowAll: true });
  const [emphasis, emphases, emphasisPicker] = useDropdownProp('emphasis', 'primary', {
    values: EMPHASES,
    allowAll: true,
  });
  const [type, types, typePicker] = useDropdownProp('buttonType', 'default', { values: TYPES, allowAll: true });
  const [state, states, statePicker] = useDropdownProp('buttonState', 'default', { values: STATES, allowAll: true });
  return (
    <>
      {textField}
      {disabledField}
      {sizePicker}
      {emphasisPicker}
      {typePicker}
      {statePicker}
      <View style={styles.variants}>
        {buildComponent(
          Button,
          {},
          {
            lists: [sizes, emphases, types, states],
            fixed: [text, disabled, size, emphasis, type, state, { theme, onPress }],
          },
        )}
      </View>
    </>
  );
}

const styles = StyleSheet.create({ variants: { alignItems: 'flex-start' } });
