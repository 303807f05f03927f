/** The browser's part of `fling`. */
import type { ReactNode } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { PostList } from '@/components/post_list/PostList';
import { Screens } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { queryPostsById } from '@/database/queries/post';
import { signIn, start } from '../truth/device_page';
import { everydayPost, findPlace, pause, Surroundings } from './post_rows_page';

const POSTS = 5000;
const FRAME = 1000 / 60;
/** The least that the flings must move the list, in px. Below that, they have run against posts that weren't drawn. */
const LEAST_WAY = 25_000;

export interface Flings {
  frames: number;
  missed: number;
  /** In ms. */
  time: number;
  /** The part of that time in which the list had a gap, in ms. */
  gaps: number;
}

let list: ReactNode;
let root: Root | undefined;
let counted: Flings;
let nextFrame = 0;

export async function prepare(url: string) {
  await start();
  await signIn(url, 'bob');
  const { database, operator } = DatabaseManagerSingleton.getServerDatabaseAndOperator(url);
  const { channelId, users } = await findPlace(database);
  const written = Array.from({ length: POSTS }, (_, number) => everydayPost(number, channelId, users));
  await operator.handlePosts({ actionType: '', posts: written, prepareRecordsOnly: false });
  const ids = written.map(({ id }) => id);
  const posts = await queryPostsById(database, ids, 'asc').fetch();
  list = (
    <Surroundings database={database} url={url}>
      <PostList posts={posts} channelId={channelId} location={Screens.CHANNEL} />
    </Surroundings>
  );
  const box = document.body.appendChild(document.createElement('div'));
  Object.assign(box.style, { display: 'flex', flexDirection: 'column', inset: '0', position: 'fixed' });
  root = createRoot(box);
}

/** Shows the list anew, at its newest end. */
export async function show() {
  root?.render(null);
  await pause();
  root?.render(list);
  do await pause();
  while (!document.querySelector('article'));
  await pause();
}

export function startCounting() {
  counted = { frames: 0, missed: 0, time: 0, gaps: 0 };
  const list = findList();
  let last = { now: performance.now(), position: list.scrollTop };
  nextFrame = requestAnimationFrame(function count(now) {
    const position = list.scrollTop;
    const time = Math.max(0, now - last.now);
    const frames = Math.round(time / FRAME);
    counted.frames += frames;
    counted.missed += Math.max(0, frames - 1);
    counted.time += time;
    // The rows are still those of the last frame, while the browser has scrolled on.
    const gap = measureGap(list);
    if (gap) counted.gaps += time * Math.min(1, gap / Math.abs(position - last.position));
    last = { now, position };
    nextFrame = requestAnimationFrame(count);
  });
}

function findList() {
  const list = document.querySelector('[data-reversed]');
  if (!list) throw new Error('There is no list');
  return list;
}

/** Gives how much of the list is empty, in px. */
function measureGap(list: Element) {
  const view = list.getBoundingClientRect();
  const rows = list.querySelector('ul')?.getBoundingClientRect() ?? view;
  return Math.max(0, rows.top - view.top) + Math.max(0, view.bottom - rows.bottom);
}

export function stopCounting(): Flings {
  cancelAnimationFrame(nextFrame);
  const way = findList().scrollTop;
  if (way < LEAST_WAY) throw new Error(`The list has moved by only ${way} px`);
  return counted;
}
