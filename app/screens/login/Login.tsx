/*
 * Lays out the sign-in screen of one server from its configuration: the server's name, a heading,
 * the password form, and buttons for single sign-on. Which parts appear follows from the options
 * read out of the configuration, and a separator stands only between two that are both there. The
 * form signs in by itself, while a press on a button starts the login page here and hands the
 * pending attempt to the next screen. The launch options pass through to either way.
 */
import { View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { SignInFrame } from '@/components/sign_in/SignInFrame';
import { SignInHeading } from '@/components/sign_in/SignInHeading';
import { SignInServer } from '@/components/sign_in/SignInServer';
import { Screens } from '@/constants';
import { useIsTablet, useWindowDimensions } from '@/hooks/device';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useNewServerClosing } from '@/hooks/use_new_server_closing';
import { t } from '@/i18n/messages';
import type { LaunchOptions } from '@/navigation/launch_options';
import { goToScreen } from '@/navigation/navigation';
import { loginAnimationOptions } from '@/navigation/navigation_options';
import { openLoginPage } from '@/screens/sso/login_page';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import type { ApiClientConfig } from '@/types/config';
import { SESSION_EXPIRED } from '@/utils/alerts';
import { loginOptions, type SsoType } from '@/utils/server/server';
import { changeOpacity } from '@/utils/theme/color';
import { LoginForm } from './LoginForm';
import { SsoButtons } from './SsoButtons';

/**
 * The launch options arrive as separate props beside these. `Login` collects them again as
 * `launch`, so any new prop that isn't named in its signature ends up there too.
 */
interface Props extends LaunchOptions {
  componentId: string;
  closeButtonId?: string;
  config: ApiClientConfig;
  serverDisplayName: string;
  serverUrl: string;
}

/** Shows the ways to sign in to a server. */
export function Login({ componentId, closeButtonId, config, serverDisplayName, serverUrl, ...launch }: Props) {
  const theme = useTheme();
  const { enabledSSOs, hasLoginForm, ssoOptions } = loginOptions(config);
  const hasRoom = useHasRoom();
  useNewServerClosing({ componentId, closeButtonId }, serverUrl);
  // The order counts: the page is opened first, then the screen that waits for it is pushed.
  // `begun` is the promise that links them.
  const openSso = usePreventDoubleTap((ssoType: SsoType) => {
    const begun = openLoginPage(serverUrl, ssoType); // called within the press, or WebKit opens no window
    // The empty handler only stops a rejection from being reported as unhandled before the next
    // screen listens. `begun` itself still rejects for that screen.
    begun.catch(() => {}); // the `SSO` screen reports a failure
    // `launch` is spread first, so the values named after it win if a name occurs in both.
    const props = { ...launch, begun, config, serverDisplayName, serverUrl, ssoType, theme };
    void goToScreen(Screens.SSO, '', { passProps: props, options: loginAnimationOptions() });
  });
  // Content that may be tall starts at the top. On a phone, a form with 3 services isn't centred,
  // but a form with 2 is, and so are 3 services without a form.
  return (
    <SignInFrame componentId={componentId} isCentred={hasRoom || !hasLoginForm || enabledSSOs.length < 3}>
      <SignInServer name={serverDisplayName} url={serverUrl} />
      <Introduction hasForm={hasLoginForm} hasSso={enabledSSOs.length > 0} isSessionOver={launch.isSessionOver} />
      {hasLoginForm && (
        <LoginForm config={config} launch={launch} serverDisplayName={serverDisplayName} serverUrl={serverUrl} />
      )}
      {hasLoginForm && enabledSSOs.length > 0 && <Separator />}
      {enabledSSOs.length > 0 && (
        <SsoButtons isBelowForm={hasLoginForm} onPress={openSso} options={ssoOptions} types={enabledSSOs} />
      )}
    </SignInFrame>
  );
}

/** Whether the window is that of a tablet in portrait. */
function useHasRoom() {
  // The hook `useIsTablet` stands before `&&`, so it runs at each render. The other way round it
  // would be skipped in landscape, which React's rules for hooks forbid. A square window doesn't
  // count as portrait.
  const { width, height } = useWindowDimensions();
  return useIsTablet() && height > width;
}

interface IntroductionProps {
  hasForm: boolean;
  hasSso: boolean;
  isSessionOver?: boolean;
}

/**
 * With a form the text asks for credentials even if there are services too. The notice of an
 * expired session appears only if some way to sign in exists; otherwise the heading says that it
 * can't be done.
 */
function Introduction({ hasForm, hasSso, isSessionOver }: IntroductionProps) {
  const text = hasForm ? ENTER_CREDENTIALS : hasSso ? SELECT_OPTION : NO_OPTION;
  return (
    <SignInHeading title={hasForm || hasSso ? (isSessionOver ? SESSION_EXPIRED : LOG_IN) : CANNOT_LOG_IN} text={text} />
  );
}

function Separator() {
  const styles = getStyleSheet(useTheme());
  return (
    <View style={styles.separator}>
      <View style={styles.line} />
      <FormattedText
        id={t('mobile.login_options.separator_text')}
        defaultMessage="or log in with"
        style={styles.separatorText}
      />
      <View style={styles.line} />
    </View>
  );
}

const LOG_IN = { id: t('mobile.login_options.heading'), defaultMessage: 'Log In to Your Account' };
const CANNOT_LOG_IN = { id: t('mobile.login_options.cant_heading'), defaultMessage: "Can't Log In" };
const ENTER_CREDENTIALS = {
  id: t('mobile.login_options.enter_credentials'),
  defaultMessage: 'Enter your login details below.',
};
const SELECT_OPTION = {
  id: t('mobile.login_options.select_option'),
  defaultMessage: 'Select a login option below.',
};
const NO_OPTION = {
  id: t('mobile.login_options.none'),
  defaultMessage:
    "You can't log in to your account yet. At least one login option must be configured. Contact your System Admin for assistance.",
};

/**
 * Both lines grow equally, so they share the width that the text leaves and keep it in the middle.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  separator: { alignItems: 'center', flexDirection: 'row', gap: 6 },
  separatorText: { color: changeOpacity(centerChannelColor, 0.64), fontFamily: 'OpenSans', fontSize: 12 },
  line: { backgroundColor: changeOpacity(centerChannelColor, 0.16), flexGrow: 1, height: 1 },
}));
