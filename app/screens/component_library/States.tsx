import { Fragment, type ReactNode } from 'react';
import { View } from 'react-native';
import type { Theme } from '@/constants/preferences';
import { useTheme } from '@/theme/theme_context';
import { Caption } from './Caption';

/** Several states of a component, each under its name. */
export const States = ({ of }: { of: (theme: Theme) => Readonly<Record<string, ReactNode>> }) =>
  Object.entries(of(useTheme())).map(([name, element]) => (
    <Fragment key={name}>
      <Caption text={name} />
      {element}
    </Fragment>
  ));

/** Draws its children on the sidebar's colour, for components that are only used there. */
export const OnSidebar = ({ children }: { children: ReactNode }) => (
  <View style={{ backgroundColor: useTheme().sidebarBg }}>{children}</View>
);
