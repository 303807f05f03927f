import { Fragment, type ReactNode } from 'react';
import { View } from 'react-native';
import type { Theme } from '@/constants/preferences';
import { useTheme } from '@/theme/theme_context';
import { Caption } from './Caption';

/** Some states of a component, each below its name. */
export const States = ({ of }: { of: (theme: Theme) => Readonly<Record<string, ReactNode>> }) =>
  Object.entries(of(useTheme())).map(([name, element]) => (
    <Fragment key={name}>
      <Caption text={name} />
      {element}
    </Fragment>
  ));

/** For what stands on that colour alone. */
export const OnSidebar = ({ children }: { children: ReactNode }) => (
  <View style={{ backgroundColor: useTheme().sidebarBg }}>{children}</View>
);
