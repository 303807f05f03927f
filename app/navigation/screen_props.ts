import type { ScreenOptions } from '@platform/navigation/screen_options';

/** What each screen takes from whoever opens it. `app/init/screens.ts` reads it from the screens. */
// biome-ignore lint/suspicious/noEmptyInterface: that file adds to it.
export interface ScreenProps {}

export type ScreenName = keyof ScreenProps;

/** The screens that need no other props than these. */
export type ScreenFor<Props = object> = {
  [Name in ScreenName]: Props extends ScreenProps[Name] ? Name : never;
}[ScreenName];

/** The last argument when a screen is opened. Only one that needs no props can do without. */
export type Opening<Name extends ScreenName, Options = { options?: ScreenOptions }> = object extends ScreenProps[Name]
  ? [opening?: Options & { passProps?: ScreenProps[Name] }]
  : [opening: Options & { passProps: ScreenProps[Name] }];
