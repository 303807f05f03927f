import type { ErrorUtils as Errors } from './error_utils';
import type { InteractionManager as Interactions } from './interaction_manager';

/** What our `react-native` has that the package's types don't name. */
declare module 'react-native' {
  export const ErrorUtils: typeof Errors;
  export const InteractionManager: typeof Interactions;

  interface ViewStyle {
    overflowAnchor?: 'auto' | 'none';
  }
}
