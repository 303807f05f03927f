import type { ErrorUtils as Errors } from './error_utils';
import type { InteractionManager as Interactions } from './interaction_manager';

/** What our `react-native` has beyond the names that its types know. */
declare module 'react-native' {
  export const ErrorUtils: typeof Errors;
  export const InteractionManager: typeof Interactions;

  interface ViewStyle {
    overflowAnchor?: 'auto' | 'none';
  }
}
