import { EmmModule } from '@platform/device/emm_module';
import type { ManagedConfig } from '@platform/device/managed_config';
import { Watchers } from '@platform/device/watchers';
import { Navigation } from '@platform/navigation/navigation';
import { Alert } from '@platform/react_native/alert';
import { AppState, type AppStateStatus } from 'react-native';
import { t } from '@/i18n/messages';
import { isMainActivity } from '@/utils/device';
import { logWarning } from '@/utils/log';
import {
  Absence,
  blockedBy,
  DEFAULT_VENDOR,
  LOCK_AFTER,
  lockText,
  notSecuredText,
  settingsButtons,
} from './device_lock';

/** A configuration that arrives during a prompt is tried again after so many milliseconds. */
const RETRY_MS = 500;

const setLocked = (isLocked: boolean) => Navigation.setLocked('managed configuration', isLocked);

/** What a device-management system demands of the app: that it hides its screen, and that it is locked. */
class ManagedApp {
  /** Whether there is a managed configuration. */
  enabled = false;
  inAppPinCode = false;
  vendor = DEFAULT_VENDOR;
  cacheConfig?: ManagedConfig;
  /** Whether a prompt or alert is open. Stays true once the app is being closed. */
  #isAuthenticating = false;
  /** Whether the person was asked to set up a lock for the device, and hasn't come back yet. */
  #isPending = false;
  #absence = this.#followAbsence();
  #retry?: ReturnType<typeof setTimeout>;
  #subscriptions: { remove(): void }[] = [];
  #watchers = new Watchers();

  /** Tells when a configuration has come into force. */
  readonly watch = this.#watchers.watch;

  init(): void {
    this.reset();
    this.#subscriptions = [
      EmmModule.addListener(this.#take),
      AppState.addEventListener('change', (state) => void this.onAppStateChange(state)),
    ];
    this.#take(EmmModule.getStoredConfig()); // locks the app before the host has answered
    void EmmModule.getManagedConfig().then(this.#take);
  }

  /** Whether the whole app has a lock. Servers then don't ask for one of their own. */
  isLockRequired(): boolean {
    return this.enabled && this.inAppPinCode;
  }

  async processConfig(config: ManagedConfig): Promise<void> {
    clearTimeout(this.#retry);
    if (this.#isAuthenticating) this.#retry = setTimeout(() => void this.processConfig(config), RETRY_MS);
    const wasEnabled = this.enabled;
    this.enabled = Object.keys(config).length > 0;
    if (!this.#isAuthenticating) setLocked(config.inAppPinCode === 'true');
    if (this.enabled || wasEnabled) EmmModule.enableBlurScreen(config.blurApplicationScreen === 'true');
    this.#watchers.tell();
    if (!this.enabled) return;
    this.vendor = config.vendor || this.vendor;
    this.inAppPinCode = config.inAppPinCode === 'true';
    if (this.inAppPinCode && !this.#isAuthenticating) await this.handleDeviceAuthentication();
  }

  /** Ends the app unless the device has a lock and, with `prompt`, its owner opens it. */
  async handleDeviceAuthentication(prompt = true): Promise<void> {
    this.#isAuthenticating = true;
    this.#isPending = false;
    if (prompt) setLocked(true);
    if (!(await EmmModule.isDeviceSecured())) await this.showNotSecuredAlert();
    else if (!prompt || (await this.#isOwner())) {
      this.#isAuthenticating = false;
      setLocked(false);
      return;
    }
    clearTimeout(this.#retry);
    EmmModule.exitApp();
  }

  async onAppStateChange(state: AppStateStatus): Promise<void> {
    const away = this.#absence.follow(state);
    const isBack = away > 0 || (this.#isPending && state === 'active');
    if (!isBack || this.#isAuthenticating || !this.isLockRequired() || !isMainActivity()) return;
    await this.handleDeviceAuthentication(this.#isPending || away >= LOCK_AFTER);
  }

  /** Resolves when the person presses "Exit". */
  showNotSecuredAlert(): Promise<void> {
    setLocked(true);
    return new Promise((resolve) => {
      const buttons = [
        ...settingsButtons(this.#visitSettings),
        { text: lockText(t('mobile.managed.exit')), style: 'cancel' as const, onPress: resolve },
      ];
      Alert.alert(blockedBy(this.vendor), notSecuredText(this.vendor), buttons, { cancelable: false, overLock: true });
    });
  }

  reset(): void {
    for (const subscription of this.#subscriptions) subscription.remove();
    clearTimeout(this.#retry);
    this.#subscriptions = [];
    this.enabled = false;
    this.inAppPinCode = false;
    this.vendor = DEFAULT_VENDOR;
    this.cacheConfig = undefined;
    this.#isAuthenticating = false;
    this.#isPending = false;
    this.#absence = this.#followAbsence();
    setLocked(false);
  }

  #followAbsence() {
    return new Absence(() => this.isLockRequired() && isMainActivity() && setLocked(true));
  }

  #take = (config: ManagedConfig) => {
    if (JSON.stringify(config) === JSON.stringify(this.cacheConfig)) return;
    this.cacheConfig = config;
    void this.processConfig(config);
  };

  async #isOwner() {
    const reason = lockText(t('mobile.managed.secured_by'), this.vendor);
    try {
      const isOwner = await EmmModule.authenticate({ reason, fallback: true, supressEnterPassword: true });
      if (isOwner) this.#absence.startAnew();
      return isOwner;
    } catch (error) {
      logWarning('The device did not authenticate its owner', error);
      return false;
    }
  }

  /** Tells how to secure the device, and asks for its lock when the person comes back to the app or closes the text. */
  #visitSettings = async () => {
    this.#isAuthenticating = false;
    this.#isPending = true;
    await EmmModule.openSecuritySettings();
    if (this.#isPending && this.isLockRequired()) await this.handleDeviceAuthentication();
  };
}

export const ManagedAppSingleton = new ManagedApp();
