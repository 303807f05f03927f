import { displayName } from '@platform/device/application';
import {
  type CameraOptions,
  keepFiles,
  launchCamera,
  launchImageLibrary,
  pickDocuments,
} from '@platform/media/pickers';
import { check } from '@platform/permissions/permissions';
import type { IntlShape } from 'react-intl';
import { Alert, Linking } from 'react-native';
import { t } from '@/i18n/messages';
import { dismissBottomSheet } from '@/navigation/navigation';
import { alertNotAttached } from '@/utils/alerts';
import { type ExtractedFileInfo, extractFileInfo } from '@/utils/file/file';
import { cacheFolderOf } from '@/utils/file/file_cache';
import { logWarning } from '@/utils/log';

/** Without `error`, `uploadFiles` was called with at least one file. Cancelling is an error too. */
type Outcome = { error?: unknown };

type Frame = <T>(work: () => Promise<T>) => Promise<T>;

interface Options {
  /** The server for which the files are. The device's copies of them are deleted together with its data. */
  serverUrl: string;
  /** Runs the work that follows once the user has picked files: copying them takes a while on a slow phone. */
  whilePicked?: Frame;
}

/**
 * Lets the user take a photo or pick files, and passes them to `uploadFiles`, which has to check their number and size.
 * Call it directly from a press, since browsers only then open a file chooser:
 * https://developer.mozilla.org/en-US/docs/Web/Security/User_activation
 */
export class FilePickerUtil {
  readonly #intl: IntlShape;
  readonly #uploadFiles: (files: ExtractedFileInfo[]) => unknown;
  readonly #serverUrl: string;
  readonly #whilePicked: Frame;

  constructor(
    intl: IntlShape,
    uploadFiles: (files: ExtractedFileInfo[]) => unknown,
    { serverUrl, whilePicked = (work) => work() }: Options,
  ) {
    this.#intl = intl;
    this.#uploadFiles = uploadFiles;
    this.#serverUrl = serverUrl;
    this.#whilePicked = whilePicked;
  }

  async attachFileFromCamera(options: CameraOptions = { mediaType: 'photo' }): Promise<Outcome> {
    const isAllowed = await this.hasPhotoPermission('camera');
    return isAllowed ? this.#attach(launchCamera(options)) : { error: 'no permission' };
  }

  /** Whether the user may take or pick photos. Tells them how to allow the camera if it is blocked. */
  async hasPhotoPermission(source: 'camera' | 'photo'): Promise<boolean> {
    if (source === 'photo' || (await check('camera')) !== 'blocked') return true;
    alertCameraBlocked(this.#intl);
    return false;
  }

  /** Any `selectionLimit` above 1 lets the user pick any number. */
  attachFileFromPhotoGallery({
    selectionLimit = 1,
    mediaType,
  }: {
    selectionLimit?: number;
    mediaType?: 'photo' | 'mixed';
  } = {}): Promise<Outcome> {
    return this.#attach(launchImageLibrary({ multiple: selectionLimit > 1, mediaType }));
  }

  attachFileFromFiles({
    type,
    allowMultiSelection = false,
  }: {
    type?: string;
    allowMultiSelection?: boolean;
  } = {}): Promise<Outcome> {
    return this.#attach(pickDocuments(type, { multiple: allowMultiSelection }));
  }

  async #attach(picking: Promise<File[]>): Promise<Outcome> {
    try {
      const picked = await picking;
      return picked.length ? await this.#whilePicked(() => this.#handOver(picked)) : { error: 'cancelled' };
    } catch (error) {
      logWarning('Attach failed', error);
      return { error };
    }
  }

  async #handOver(picked: File[]): Promise<Outcome> {
    const { kept, failures } = await this.#keep(picked);
    for (const failure of failures) logWarning('Attach failed', failure);
    const files = await extractFileInfo(kept);
    if (!files.length) return { error: failures[0] };
    void dismissBottomSheet();
    await this.#uploadFiles(files);
    return {};
  }

  async #keep(picked: File[]) {
    const outcome = await keepFiles(picked, cacheFolderOf(this.#serverUrl));
    if (outcome.failures.length) alertNotAttached(this.#intl, outcome.failures);
    return outcome;
  }
}

function alertCameraBlocked({ formatMessage }: IntlShape) {
  const title = {
    id: t('mobile.camera_photo_permission_denied_title'),
    defaultMessage: '{applicationName} would like to access your camera',
  };
  const text = {
    id: t('mobile.camera_photo_permission_denied_description'),
    defaultMessage:
      'Take photos and upload them to your server or save them to your device. Open Settings to grant {applicationName} read and write access to your camera.',
  };
  const settings = { id: t('mobile.permission_denied_retry'), defaultMessage: 'Settings' };
  const dismiss = { id: t('mobile.permission_denied_dismiss'), defaultMessage: "Don't Allow" };
  const values = { applicationName: displayName };
  Alert.alert(formatMessage(title, values), formatMessage(text, values), [
    { text: formatMessage(settings), onPress: () => void Linking.openSettings() },
    { text: formatMessage(dismiss), style: 'cancel' },
  ]);
}
