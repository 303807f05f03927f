import { Watchers } from '@platform/device/watchers';
import type { ApiFileInfo } from '@/types/file';
import { keyedStore } from './store';

/**
 * A list of messages that is open. It takes away rows that are far from the screen, and keeps here what they would lose.
 * The keys begin with a message's id.
 */
export class OpenList {
  readonly openedTexts = keyedStore(false);
  /** How many portions of something long are drawn. */
  readonly portions = keyedStore(1);
  /** Whether a message's files have been on screen. */
  readonly seenFiles = keyedStore(false);
  /** How many components draw it. For a while there are two when a phone becomes a tablet. */
  users = 0;
  /** Whether another tab is open. */
  isAside = false;
  holdsPost: (id: string) => boolean = () => false;
  /** Unless a list says otherwise, it holds the files of its messages. */
  holdsFile: (file: ApiFileInfo) => boolean = ({ post_id }) => Boolean(post_id && this.holdsPost(post_id));
}

const lists = new Map<string, OpenList>();
const watchers = new Watchers();

export const OpenLists = {
  /** Gives the open list of that name, or a new one. */
  find: (name: string): OpenList => lists.get(name) ?? new OpenList(),

  enter(name: string, list: OpenList): void {
    list.users++;
    lists.set(name, list);
  },

  leave(name: string, list: OpenList): void {
    list.users--;
    if (!list.users && lists.get(name) === list) lists.delete(name);
    watchers.tell();
  },

  setAside(list: OpenList, isAside: boolean): void {
    list.isAside = isAside;
    watchers.tell();
  },

  /** Call it when something has gone from a list. */
  noteLoss: (): void => watchers.tell(),

  /** Whether a list that is open shows the file, other than one of another tab. */
  hold: (file: ApiFileInfo): boolean => [...lists.values()].some((list) => !list.isAside && list.holdsFile(file)),

  /** Whether an open list has the message, even one of another tab. */
  havePost: (id: string): boolean => [...lists.values()].some((list) => list.holdsPost(id)),

  /** Calls the listener when lists may show less than before. */
  watch: watchers.watch,
};
