import { isCopyForbidden } from '@platform/device/managed_config';
import { addressOf, read } from '@platform/files/files';
import { lookupType } from '@platform/files/mime';
import { Navigation, navigationView } from '@platform/navigation/navigation';
import { Notifications } from '@platform/notifications/notifications';
import { harmlessParts, withoutTowers } from '@platform/react_native/traps';
import { takeAudioFocus } from './audio_focus';
import { download } from './save';

interface Options {
  displayName?: string;
  /** The labels of the viewer's buttons. */
  labels: { close: string; save: string };
  /** The viewer has closed, or the file went to the downloads. */
  onDismiss?: () => void;
}

/** Milliseconds that a browser may take to show that it saves a file. */
const NOTICED_AFTER = 3000;

/** Longer texts take too long to lay out. */
const LONGEST_TEXT = 1024 * 1024;

export const FileViewer = {
  /**
   * Shows a local picture, video, sound or plain text, and hands any other file to the browser's downloads: opened as a
   * document, its scripts would run with the app's rights. Resolves when the file can be seen, or when the browser has
   * had time to show that it saves the file. Fails when there is no such file.
   */
  async open(path: string, { displayName, labels, onDismiss }: Options) {
    const file = await read(path);
    const name = displayName || file.name;
    const content = await contentOf(file, addressOf(path));
    if (content) return show(name, content, { onSave: () => download(file, name), labels, onDismiss });
    download(file, name);
    // Nothing covers the page meanwhile. The caller ignores taps until this resolves: people who tap again because
    // nothing seems to happen would save the file twice.
    await new Promise((resolve) => setTimeout(resolve, NOTICED_AFTER));
    onDismiss?.();
  },
};

/** Undefined when the browser can't show the file. */
async function contentOf(file: File, src: string) {
  const type = lookupType(file.name) ?? '';
  if (type.startsWith('image/')) return loaded(element('img', looks.media, { alt: '', src }), 'load');
  if (/^(audio|video)\//.test(type)) {
    const tag = type.startsWith('audio') ? 'audio' : 'video';
    const player = element(tag, looks.media, { controls: true, preload: 'metadata', src });
    player.onplay = () => takeAudioFocus(player);
    return loaded(player, 'loadedmetadata');
  }
  const isText = /^text\/(plain|csv|markdown)$|^application\/(json|xml)$/.test(type) && file.size <= LONGEST_TEXT;
  if (!isText) return undefined;
  const text = element('pre', looks.text, { tabIndex: 0 });
  text.append(...harmlessParts(await textOf(file)));
  return text;
}

/**
 * Many spreadsheet programs save texts in Windows' own encoding. Such a text is hardly ever valid UTF-8, while any file
 * can be read as Windows-1252: so UTF-8 is tried first. What these programs call "Unicode" is UTF-16, which begins with
 * a mark.
 */
async function textOf(file: File) {
  const bytes = new Uint8Array(await file.arrayBuffer());
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return new TextDecoder('utf-16le').decode(bytes);
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder('windows-1252').decode(bytes);
  }
}

const loaded = (content: HTMLElement, event: string) =>
  new Promise<HTMLElement | undefined>((resolve) => {
    content.addEventListener(event, () => resolve(content));
    content.addEventListener('error', () => resolve(undefined));
  });

function show(name: string, content: HTMLElement, { onSave, labels, onDismiss }: { onSave: () => void } & Options) {
  const userSelect = isCopyForbidden() ? 'none' : 'text';
  const look = { ...looks.dialog, userSelect, webkitUserSelect: userSelect };
  const dialog = element('dialog', look, { ariaLabel: name });
  const close = () => dialog.close();
  const bar = element('div', looks.bar);
  bar.append(
    element('button', looks.button, { onclick: close, textContent: labels.close }),
    element('span', looks.title, { textContent: withoutTowers(name) }),
    element('button', looks.button, { onclick: onSave, textContent: labels.save }),
  );
  dialog.append(bar, content);

  const back = Navigation.addBackHandler(() => {
    close();
    return true;
  });
  // A dialog lies above everything: the cover of a locked app, the login after the end of a session, and what a tapped
  // notification opens, which on a tablet is no new screen. But a conversation also becomes a screen of its own, or ends
  // as one, when the window is turned.
  const findStacks = () => [Navigation.openIds().at(-1), ...Navigation.openModals()].join();
  const stacks = findStacks();
  const closeIfOutdated = () => {
    if (navigationView.display().locks.length > 0 || findStacks() !== stacks) close();
  };
  const stopWatching = navigationView.watch(closeIfOutdated);
  const taps = Notifications.addListener('opened', close);
  dialog.onclose = () => {
    back.remove();
    stopWatching();
    taps.remove();
    dialog.remove();
    onDismiss?.();
  };
  document.body.append(dialog);
  dialog.showModal();
  closeIfOutdated();
}

function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  look: Partial<CSSStyleDeclaration>,
  properties?: Partial<HTMLElementTagNameMap[Tag]>,
) {
  const made = Object.assign(document.createElement(tag), properties);
  Object.assign(made.style, look);
  return made;
}

const looks = {
  dialog: {
    background: '#000',
    border: 'none',
    boxSizing: 'border-box',
    color: '#fff',
    display: 'flex',
    flexDirection: 'column',
    font: '600 16px/24px OpenSans, system-ui, sans-serif',
    height: '100%',
    maxHeight: 'none',
    maxWidth: 'none',
    padding: ['top', 'right', 'bottom', 'left'].map((side) => `env(safe-area-inset-${side})`).join(' '),
    width: '100%',
  },
  bar: { alignItems: 'center', borderBottom: '1px solid #333', display: 'flex', flex: 'none' },
  title: { flex: '1', overflow: 'hidden', textAlign: 'center', textOverflow: 'ellipsis', whiteSpace: 'nowrap' },
  button: { background: 'none', border: 'none', color: '#7aa7ff', cursor: 'pointer', font: 'inherit', padding: '16px' },
  media: { margin: 'auto', maxWidth: '100%', minHeight: '0', objectFit: 'contain' },
  text: {
    flex: '1',
    font: '14px/20px ui-monospace, monospace',
    margin: '0',
    overflowWrap: 'anywhere',
    overflowY: 'auto',
    padding: '16px',
    whiteSpace: 'pre-wrap',
  },
} satisfies Record<string, Partial<CSSStyleDeclaration>>;
