import { createElement } from 'react';
import type { ViewProps } from 'react-native';
import { View } from 'react-native-web';

/**
 * A `View` with a switch in it. A press anywhere on the view moves the switch, since react-native-web draws a `label`
 * for this role.
 */
export const SwitchRow = (props: ViewProps) => createElement(View, { ...(props as object), role: 'label' });
