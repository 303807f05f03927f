import { Clipboard } from '@platform/media/clipboard';
import { Share } from '@platform/media/share';
import type { Block } from './Block';

export const sharing: Block = {
  title: 'Clipboard and sharing',
  actions: {
    Copy: (text) => Clipboard.setString(text),
    'Copy what takes a while': (text) =>
      Clipboard.setString(new Promise((resolve) => setTimeout(() => resolve(text), 1000))),
    'Share link': (url) => Share.open({ title: 'A link', url }),
  },
};
