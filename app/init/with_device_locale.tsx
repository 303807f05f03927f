import type { ComponentType } from 'react';
import type { Theme } from '@/constants/preferences';
import { CustomThemeProvider } from '@/hooks/ThemeProvider';
import { LocaleProvider } from '@/hooks/user_locale';
import { DEFAULT_LOCALE } from '@/i18n/locale';
import { getThemeFromState } from '@/navigation/navigation_options';

/** Gives a screen that is shown before a login the device's language and the theme from its props. */
export const withDeviceLocale = <Props extends object>(Component: ComponentType<Props>) =>
  function DeviceLocaleComponent(props: Props & { theme?: Theme }) {
    return (
      <LocaleProvider locale={DEFAULT_LOCALE}>
        <CustomThemeProvider theme={props.theme ?? getThemeFromState()}>
          <Component {...props} />
        </CustomThemeProvider>
      </LocaleProvider>
    );
  };
