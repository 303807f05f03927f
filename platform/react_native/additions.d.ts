import type { ErrorUtils as Errors } from './error_utils';
import type { InteractionManager as Interactions } from './interaction_manager';

/** What our `react-native` has that the package's types don't name. */
declare module 'react-native' {
  export const ErrorUtils: typeof Errors;
  export const InteractionManager: typeof Interactions;

  interface ViewProps {
    /** Attributes whose names begin with "data-", for the page's style sheet. */
    dataSet?: Readonly<Record<string, string>>;
  }
  interface ImageStyle {
    contain?: 'none' | 'paint';
  }
  interface ViewStyle {
    /**
     * The colour of those SVGs in the view that draw in `currentColor`. A colour in an SVG's own attributes stays when
     * a device forces its colours on the page, and may then be the same as the background's.
     */
    color?: ColorValue;
    contain?: 'none' | 'paint';
    overflowAnchor?: 'auto' | 'none';
  }
  interface TextStyle {
    /**
     * With "auto", words are hyphenated by the rules of the page's language. A browser that has none for it breaks a
     * long word anywhere.
     */
    hyphens?: 'auto' | 'manual';
    unicodeBidi?: 'isolate';
  }
}
