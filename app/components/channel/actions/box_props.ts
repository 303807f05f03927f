import type { StyleProp, ViewStyle } from 'react-native';

export interface BoxProps {
  channelId: string;
  /** It stands in the modal that tells of the channel, rather than in a sheet or the channel itself. */
  inModal?: boolean;
  containerStyle?: StyleProp<ViewStyle>;
}

export interface SwitchBoxProps extends Omit<BoxProps, 'inModal'> {
  /** With a way to undo it. */
  showSnackBar?: boolean;
}
