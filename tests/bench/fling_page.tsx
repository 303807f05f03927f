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
/** The least that the flings must move the list, in px. Below that the finger has dragged it, not flung it. */
const LEAST_WAY = 8000;

let list: ReactNode;
let root: Root | undefined;
let counted = { missed: 0, frames: 0 };
let nextFrame = 0;

export async function prepare(url: string) {
  await start();
  await signIn(url, 'bob');
  const { database, operator } = DatabaseManagerSingleton.getServerDatabaseAndOperator(url);
  const { channelId, users } = await findPlace(database);
  const written = Array.from({ length: POSTS }, (_, number) => everydayPost(number, channelId, users));
  await operator.handlePosts({ actionType: '', posts: written });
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
  counted = { missed: 0, frames: 0 };
  let last: number | undefined;
  nextFrame = requestAnimationFrame(function count(now) {
    const frames = Math.round((now - (last ?? now)) / FRAME);
    counted.frames += frames;
    counted.missed += Math.max(0, frames - 1);
    last = now;
    nextFrame = requestAnimationFrame(count);
  });
}

/** Gives the number of frames since the start, and of those that were missed. */
export function stopCounting() {
  cancelAnimationFrame(nextFrame);
  const way = document.querySelector('[data-reversed]')?.scrollTop ?? 0;
  if (way < LEAST_WAY) throw new Error(`The list has moved by only ${way} px`);
  return counted;
}
