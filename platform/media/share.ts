import { openApp } from '@platform/device/leaving';
import { read } from '@platform/files/files';
import { lookupType } from '@platform/files/mime';
import { ToastAndroid } from '@platform/react_native/toast';
import { platformText } from '@platform/text/texts';
import { Clipboard } from './clipboard';
import { hasFreshPress, isCancelled, withFreshPress } from './fresh_press';
import { download } from './save';

interface ShareOptions {
  title?: string;
  message?: string;
  url?: string;
  subject?: string;
  /** The address that a report is mailed to. */
  email?: string;
  /** Paths of local files: "file://…". */
  urls?: string[];
  /** The names that the receiver sees, in the order of `urls`. Without one a file keeps its own name. */
  filenames?: string[];
}

/** What `open` has done: "saved" are files that the browser has downloaded, "mailed" is a draft in the mail program. */
type ShareOutcome = 'shared' | 'dismissed' | 'copied' | 'saved' | 'mailed';

/**
 * Opens the system's share sheet. Desktop browsers often have none: then files are downloaded, a mail is drafted or the
 * text is copied.
 */
export const Share = {
  async open(options: ShareOptions): Promise<ShareOutcome> {
    const files = await Promise.all((options.urls ?? []).map((url, at) => readAs(url, options.filenames?.[at])));
    const data = shareData(options, files);
    if (!navigator.canShare?.(data)) return shareWithout(options, files);
    const notice = platformText('platform.confirm.share');
    try {
      const isTaken = await withFreshPress(notice, 'platform.confirm.share.button', () => shareSheet(data));
      return isTaken ? 'shared' : shareWithout(options, files);
    } catch (error) {
      if (isCancelled(error)) return 'dismissed';
      throw error;
    }
  },
};

async function readAs(path: string, name?: string) {
  const file = await read(path);
  return name ? new File([file], name, { type: lookupType(name) ?? file.type }) : file;
}

function shareData({ title, subject, message, email, url }: ShareOptions, files: File[]): ShareData {
  // The share sheet has no field for the receiver's address.
  const text = [email && `To: ${email}`, message].filter(Boolean).join('\n\n');
  return {
    ...((title || subject) && { title: title || subject }),
    ...(text && { text }),
    ...(url && { url }),
    ...(files.length && { files }),
  };
}

/**
 * Returns false if the browser can't share this data. Chromium's `canShare` doesn't look at the type of a file. Its
 * `share` refuses a type with the same error as a missing press, so only a refusal within a fresh press is sure to mean
 * the type: https://developer.mozilla.org/en-US/docs/Web/API/Navigator/share
 */
async function shareSheet(data: ShareData) {
  const isPressFresh = hasFreshPress();
  try {
    await navigator.share(data);
    return true;
  } catch (error) {
    const mayNeedPress = !isPressFresh && error instanceof DOMException && error.name === 'NotAllowedError';
    if (mayNeedPress || isCancelled(error)) throw error;
    return false;
  }
}

async function shareWithout(options: ShareOptions, files: File[]): Promise<ShareOutcome> {
  for (const file of files) download(file);
  if (options.email || options.subject) {
    draftMail(options);
    return 'mailed';
  }
  if (files.length) return 'saved';
  await Clipboard.setString(options.url ?? options.message ?? '');
  ToastAndroid.show(platformText('platform.copied'));
  return 'copied';
}

function draftMail({ email = '', subject = '', message = '' }: ShareOptions) {
  const fields = { subject, body: message };
  const query = Object.entries(fields).map(([name, value]) => `${name}=${encodeURIComponent(value)}`);
  const href = `mailto:${encodeURIComponent(email)}?${query.join('&')}`;
  openApp(Object.assign(document.createElement('a'), { href }));
}
