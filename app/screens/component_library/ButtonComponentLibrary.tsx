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
  const [text, textField] = useStringProp('text', 'Some text', false);
  const [disabled, disabledField] = useBooleanProp('disabled', false);
  const [size, sizes, sizePicker] = useDropdownProp('size', 'm', SIZES, true);
  const [emphasis, emphases, emphasisPicker] = useDropdownProp('emphasis', 'primary', EMPHASES, true);
  const [type, types, typePicker] = useDropdownProp('buttonType', 'default', TYPES, true);
  const [state, states, statePicker] = useDropdownProp('buttonState', 'default', STATES, true);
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
          [sizes, emphases, types, states],
          [text, disabled, size, emphasis, type, state, { theme, onPress }],
        )}
      </View>
    </>
  );
}

const styles = StyleSheet.create({ variants: { alignItems: 'flex-start' } });
