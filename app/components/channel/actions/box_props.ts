import type { StyleProp, ViewStyle } from 'react-native';

export interface BoxProps {
  channelId: string;
  /** Whether the box is in the modal with the channel's info. Otherwise it is in a sheet or in the channel itself. */
  inModal?: boolean;
  containerStyle?: StyleProp<ViewStyle>;
}

export interface SwitchBoxProps extends Omit<BoxProps, 'inModal'> {
  /** Whether to show a message afterwards that offers to undo the change. */
  showSnackBar?: boolean;
}
