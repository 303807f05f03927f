import { EmmModule } from '@platform/device/emm_module';
import { Watchers } from '@platform/device/watchers';
import { Navigation } from '@platform/navigation/navigation';
import { Alert } from '@platform/react_native/alert';
import type { IntlShape } from 'react-intl';
import { type AlertButton, AppState, type AppStateStatus } from 'react-native';
import { Preferences } from '@/constants';
import type { Theme } from '@/constants/preferences';
import { getServerDisplayName } from '@/database/queries/app/servers';
import { getIntlShape, t } from '@/i18n/messages';
import type { ApiClientConfig } from '@/types/config';
import { isMainActivity } from '@/utils/device';
import { emptyFunction } from '@/utils/general';
import { logWarning } from '@/utils/log';
import { logoutQuestion } from '@/utils/server/server';
import { Absence, blockedBy, LOCK_AFTER, lockText, Moment, notSecuredText, settingsButtons } from './device_lock';
import { ManagedAppSingleton } from './managed_config';
import { getServerCredentials } from './server_credentials';

interface Demands {
  siteName?: string;
  /** Whether the server is shown only after the device's lock was opened. */
  biometrics: boolean;
  preventScreenCapture: boolean;
}

interface SecurityRecord extends Demands {
  /** Whether the person opened the device's lock at the last prompt. */
  authenticated: boolean;
  /** When the person last switched to this server or away from it, or opened the device's lock for it. */
  lastAccessed?: Moment;
}

/** The actions by which a person can leave a locked server. */
interface WaysOut {
  logout(serverUrl: string, options: { intl: IntlShape; logoutOnAlert: boolean }): Promise<unknown>;
  switchToServer(serverUrl: string, theme: Theme, options: { intl: IntlShape }): Promise<void>;
}

const setLocked = (isLocked: boolean) => Navigation.setLocked('server', isLocked);

/**
 * Hides servers that demand a lock until the device's lock is open, and prevents screen captures where they demand it.
 */
class SecurityManager {
  /** In the order in which they were added. */
  #servers = new Map<string, SecurityRecord>();
  #activeServer?: string;
  #initialized = false;
  #waysOut?: WaysOut;
  /** How many prompts and alerts are open. No other prompt opens meanwhile. */
  #barriers = 0;
  #absence = this.#followAbsence();
  #subscription?: { remove(): void };
  #unwatchManaged = emptyFunction;
  #watchers = new Watchers();

  /** Tells of each change of `awaitsUnlock`. */
  readonly watch = this.#watchers.watch;

  /** Must be called once, at the start of the app. */
  setUp(waysOut: WaysOut): void {
    this.reset();
    this.#waysOut = waysOut;
    this.#subscription = AppState.addEventListener('change', (state) => void this.onAppStateChange(state));
    this.#unwatchManaged = ManagedAppSingleton.watch(() => {
      if (this.#activeServer) this.setScreenCapturePolicy(this.#activeServer); // the managed one may have ended
    });
  }

  /**
   * Reads what each server demands, and asks for the lock of the active one. Does nothing if the active server is the
   * same as at the last call.
   */
  init(configs: Record<string, ApiClientConfig>, activeServerUrl?: string): void {
    if (this.#initialized && activeServerUrl === this.#activeServer) return;
    this.#initialized = true;
    const added = Object.keys(configs).filter((serverUrl) => !this.#servers.has(serverUrl));
    for (const serverUrl of added) this.addServer(serverUrl, { config: configs[serverUrl] });
    if (!activeServerUrl) return;
    const server = this.#servers.get(activeServerUrl);
    if (server && this.isLocked(activeServerUrl)) server.authenticated = false;
    this.#activeServer = activeServerUrl;
    this.#coverIfLocked();
    this.setScreenCapturePolicy(activeServerUrl);
    void this.authenticateWithBiometricsIfNeeded(activeServerUrl);
  }

  addServer(
    serverUrl: string,
    { config = {}, authenticated = false }: { config?: ApiClientConfig; authenticated?: boolean } = {},
  ): void {
    this.#servers.set(serverUrl, { ...demandsOf(config), authenticated });
  }

  /**
   * Notes what a server demands now. Whoever uses a server without a lock counts as its owner: if the server begins to
   * demand one, the lock doesn't interrupt them, but holds after their next absence. If the first news after a start or
   * an absence is that the server demands a lock, it holds at once.
   */
  updateServer(serverUrl: string, config: ApiClientConfig): void {
    const before = this.#servers.get(serverUrl);
    const demands = demandsOf(config);
    const authenticated = !demands.biometrics || before?.authenticated === true;
    this.#servers.set(serverUrl, { ...before, ...demands, authenticated });
    if (serverUrl === this.#activeServer) {
      this.setScreenCapturePolicy(serverUrl);
      if (demands.biometrics !== before?.biometrics) void this.#holdLock();
    }
    this.#watchers.tell();
  }

  /** Forgets a server. If another one is locked, the screen stays covered until `init` or `uncover` is called. */
  removeServer(serverUrl: string): void {
    this.#servers.delete(serverUrl);
    if (this.#activeServer !== serverUrl) return;
    this.#activeServer = undefined;
    this.#initialized = false;
    if ([...this.#servers.keys()].some((other) => this.isLocked(other))) setLocked(true);
  }

  /** Removes the cover because no server is on screen. */
  uncover(): void {
    setLocked(false);
  }

  /** Whether the person would have to unlock the server to see anything of it. */
  isLocked(serverUrl: string): boolean {
    const { biometrics, authenticated, lastAccessed } = this.#servers.get(serverUrl) ?? {};
    if (!biometrics || this.isAuthenticationHandledByEmm()) return false;
    return !authenticated || (serverUrl !== this.#activeServer && !(lastAccessed && lastAccessed.age <= LOCK_AFTER));
  }

  /**
   * Whether nobody has unlocked the server since the start or the last long absence. Unlike `isLocked`, this never
   * begins while somebody uses the app, so a call goes on while they are on another server.
   */
  awaitsUnlock(serverUrl: string): boolean {
    const { biometrics, authenticated } = this.#servers.get(serverUrl) ?? {};
    return biometrics === true && !authenticated && !this.isAuthenticationHandledByEmm();
  }

  /** Whether a long absence locks the server; by default the active one. */
  hasLock(serverUrl = this.#activeServer ?? ''): boolean {
    return this.isAuthenticationHandledByEmm() || this.#servers.get(serverUrl)?.biometrics === true;
  }

  /** What the server demands, and whether it is unlocked. Undefined for an unknown server. */
  getServerConfig(serverUrl: string): Readonly<SecurityRecord> | undefined {
    return this.#servers.get(serverUrl);
  }

  setActiveServer(serverUrl: string): void {
    if (this.#activeServer === serverUrl) return;
    this.#noteAccess(this.#activeServer);
    if (!this.#servers.has(serverUrl)) return;
    this.#activeServer = serverUrl;
    this.#noteAccess(serverUrl);
    this.#coverIfLocked();
    this.setScreenCapturePolicy(serverUrl);
  }

  /** The first in the list if none was ever accessed. */
  getLastAccessedServer(serverUrls: readonly string[]): string | undefined {
    const lastAccess = (serverUrl: string) => this.#servers.get(serverUrl)?.lastAccessed?.order ?? 0;
    return serverUrls.toSorted((one, other) => lastAccess(other) - lastAccess(one))[0];
  }

  async goToPreviousServer(serverUrls: readonly string[]): Promise<void> {
    const serverUrl = this.getLastAccessedServer(serverUrls);
    if (serverUrl) await this.#waysOut?.switchToServer(serverUrl, Preferences.THEMES.denim, { intl: getIntlShape() });
  }

  isAuthenticationHandledByEmm(): boolean {
    return ManagedAppSingleton.isLockRequired();
  }

  isScreenshotProtectionHandledByEmm(): boolean {
    return ManagedAppSingleton.enabled && ManagedAppSingleton.cacheConfig?.blurApplicationScreen === 'true';
  }

  isScreenCapturePrevented(serverUrl: string): boolean {
    return this.#servers.get(serverUrl)?.preventScreenCapture ?? false;
  }

  setScreenCapturePolicy(serverUrl: string): void {
    if (!this.isScreenshotProtectionHandledByEmm()) {
      EmmModule.enableBlurScreen(this.isScreenCapturePrevented(serverUrl));
    }
  }

  /** The `nativeID` for a screen's root view. Its ending says whether the screen may be captured. */
  getShieldScreenId(
    screenId: string,
    { force = false, skip = false }: { force?: boolean; skip?: boolean } = {},
  ): string {
    const isShielded = force || (this.#activeServer && this.isScreenCapturePrevented(this.#activeServer));
    if (!isShielded) return `${screenId}.screen`;
    return skip ? `${screenId}.screen.skip.shielded` : `${screenId}.screen.shielded`;
  }

  /** Whether the server may be shown. Asks for the device's lock if the server is locked. */
  async authenticateWithBiometricsIfNeeded(serverUrl: string): Promise<boolean> {
    return !this.isLocked(serverUrl) || this.authenticateWithBiometrics(serverUrl);
  }

  /** Asks for the device's lock. A server that is still being added isn't known here and needs `siteName`. */
  async authenticateWithBiometrics(serverUrl: string, siteName?: string): Promise<boolean> {
    if (this.isAuthenticationHandledByEmm() || !(siteName || this.#servers.has(serverUrl))) return true;
    const hasBlur = serverUrl === this.#activeServer && this.isScreenCapturePrevented(serverUrl);
    this.#barriers++;
    try {
      const isSecured = await EmmModule.isDeviceSecured();
      const authenticated =
        isSecured &&
        (await this.#isOwner({ blurOnAuthenticate: hasBlur, vendor: this.#vendorOf(serverUrl, siteName) }));
      const server = this.#servers.get(serverUrl);
      if (server) server.authenticated = authenticated;
      if (authenticated) this.#noteAccess(serverUrl);
      this.#coverIfLocked();
      this.#watchers.tell();
      if (!isMainActivity()) return authenticated; // in a share, the alerts' buttons would log out or open the app
      if (!isSecured) await this.showNotSecuredAlert(serverUrl, siteName);
      else if (!authenticated) await this.showBiometricFailureAlert(serverUrl, { hasBlur, siteName });
      return authenticated;
    } finally {
      this.#barriers--;
    }
  }

  async onAppStateChange(state: AppStateStatus): Promise<void> {
    this.#absence.follow(state);
    if (state === 'active') await this.#holdLock();
  }

  async showNotSecuredAlert(serverUrl: string, siteName?: string): Promise<void> {
    const vendor = this.#vendorOf(serverUrl, siteName);
    const visitSettings = async () => {
      await EmmModule.openSecuritySettings();
      await this.#holdLock();
    };
    const buttons = [...settingsButtons(visitSettings), ...(await this.buildAlertOptions(serverUrl))];
    this.#block(blockedBy(vendor), notSecuredText(vendor), buttons);
  }

  async showBiometricFailureAlert(
    serverUrl: string,
    { hasBlur, siteName }: { hasBlur: boolean; siteName?: string },
  ): Promise<void> {
    const buttons = await this.buildAlertOptions(serverUrl, hasBlur ? EmmModule.removeBlurEffect : undefined);
    const title = blockedBy(this.#vendorOf(serverUrl, siteName));
    this.#block(title, lockText(t('mobile.managed.biometric_failed')), buttons);
  }

  /** Buttons for leaving a server that stays locked. `onLeave` is called after one was pressed. */
  async buildAlertOptions(serverUrl: string, onLeave = emptyFunction): Promise<AlertButton[]> {
    const buttons: AlertButton[] = [];
    const add = (id: string, style: AlertButton['style'], leave: () => unknown) => {
      const onPress = async () => {
        await leave();
        onLeave();
        await this.#holdLock();
      };
      buttons.push({ text: lockText(id), style, onPress });
    };
    if (await getServerCredentials(serverUrl)) {
      const name = await getServerDisplayName(serverUrl);
      add(t('mobile.managed.logout'), 'destructive', () => this.#askToLogOut(serverUrl, name));
    }
    const others = [...this.#servers.keys()].filter((other) => other !== serverUrl);
    if (others.some((other) => other === this.#activeServer)) {
      add(t('mobile.managed.OK'), 'cancel', emptyFunction);
    } else if (others.length) {
      add(t('mobile.managed.switch_server'), 'cancel', () => EmmModule.coverWhile(this.goToPreviousServer(others)));
    }
    const exit = {
      text: lockText(t('mobile.managed.exit')),
      style: 'destructive',
      onPress: EmmModule.exitApp,
    } as const;
    return buttons.length ? buttons : [exit];
  }

  reset(): void {
    this.#subscription?.remove();
    this.#unwatchManaged();
    this.#servers.clear();
    this.#activeServer = undefined;
    this.#initialized = false;
    this.#waysOut = undefined;
    this.#barriers = 0;
    this.#absence = this.#followAbsence();
    this.uncover();
  }

  #followAbsence() {
    return new Absence(() => {
      for (const server of this.#servers.values()) server.authenticated = false;
      this.#coverIfLocked();
      this.#watchers.tell();
    });
  }

  #coverIfLocked() {
    if (this.#activeServer) setLocked(this.isLocked(this.#activeServer));
  }

  #noteAccess(serverUrl = '') {
    const server = this.#servers.get(serverUrl);
    if (server) server.lastAccessed = new Moment();
  }

  #vendorOf = (serverUrl: string, siteName?: string) => siteName || this.#servers.get(serverUrl)?.siteName || undefined;

  async #askToLogOut(serverUrl: string, displayName: string) {
    const { title, text, cancel, confirm } = logoutQuestion(displayName, getIntlShape());
    const isSure = await new Promise<boolean>((resolve) =>
      this.#block(title, text, [
        { ...cancel, onPress: () => resolve(false) },
        { ...confirm, onPress: () => resolve(true) },
      ]),
    );
    if (isSure) await EmmModule.coverWhile(this.#logOut(serverUrl));
  }

  /** Forgets the server right after the logout: nobody must be asked for its lock while its data is being deleted. */
  async #logOut(serverUrl: string) {
    await this.#waysOut?.logout(serverUrl, { intl: getIntlShape(), logoutOnAlert: true });
    this.removeServer(serverUrl);
  }

  #block(title: string, text: string, buttons: AlertButton[]) {
    this.#barriers++;
    const opening = buttons.map(({ onPress, ...button }) => ({
      ...button,
      onPress: () => {
        this.#barriers--;
        onPress?.();
      },
    }));
    Alert.alert(title, text, opening, { cancelable: false, overLock: true });
  }

  async #isOwner({ blurOnAuthenticate, vendor }: { blurOnAuthenticate: boolean; vendor?: string }) {
    const reason = lockText(t('mobile.managed.secured_by'), vendor);
    try {
      const options = { reason, fallback: true, supressEnterPassword: true, blurOnAuthenticate };
      if (!(await EmmModule.authenticate(options))) throw new Error('Authorization cancelled');
      this.#absence.startAnew();
      return true;
    } catch (error) {
      logWarning('Failed to authenticate with biometrics', error);
      return false;
    }
  }

  /** Asks for the active server's lock if it is still closed. Called after every alert and on the app's return. */
  async #holdLock() {
    const serverUrl = this.#activeServer ?? '';
    this.#coverIfLocked();
    if (!this.isLocked(serverUrl) || this.#barriers || !isMainActivity()) return;
    await this.authenticateWithBiometrics(serverUrl);
  }
}

const demandsOf = (config: ApiClientConfig): Demands => ({
  siteName: config.SiteName,
  biometrics: config.MobileEnableBiometrics === 'true',
  preventScreenCapture: config.MobilePreventScreenCapture === 'true',
});

export const SecurityManagerSingleton = new SecurityManager();
