import { createElement } from 'react';
import type { ViewProps } from 'react-native';
import { View } from 'react-native-web';

/** A `View` with a switch, which a press anywhere in it moves: react-native-web draws a `label` for this role. */
export const SwitchRow = (props: ViewProps) => createElement(View, { ...(props as object), role: 'label' });
