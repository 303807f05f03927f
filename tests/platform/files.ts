import * as stored from '@platform/files/files';
import { getLogPaths, writeLog } from '@platform/files/log_files';
import type { Block } from './Block';

const pathOf = (name: string) => `${stored.cacheDirectory}tried/${name}`;

export const files: Block = {
  title: 'Files',
  actions: {
    Write: (name) => stored.write(pathOf(name), `This is ${name}`),
    Read: async (name) => (await stored.read(pathOf(name))).text(),
    'Read through its address': async (name) => (await fetch(stored.addressOf(pathOf(name)))).text(),
    Info: (name) => stored.info(pathOf(name)),
    Remove: (name) => stored.remove(pathOf(name)),
    'Write to the log': (text) => writeLog(text),
    'Log files': () => getLogPaths(),
  },
};
