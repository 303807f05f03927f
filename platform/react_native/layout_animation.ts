import type { LayoutAnimationConfig } from 'react-native';
import { LayoutAnimation as WebLayoutAnimation } from 'react-native-web';

type OnEnd = () => void;

/** A page can't move whatever changes next: the new layout shows at once, and so comes the end. */
const configureNext = (_config: LayoutAnimationConfig, onEnd?: OnEnd) => onEnd?.();

export const LayoutAnimation = {
  ...WebLayoutAnimation,
  configureNext,
  easeInEaseOut: (onEnd?: OnEnd) => onEnd?.(),
  linear: (onEnd?: OnEnd) => onEnd?.(),
  spring: (onEnd?: OnEnd) => onEnd?.(),
  setEnabled: () => {},
};
