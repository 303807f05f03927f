// Opens a channel with posts, and the screens that are opened from it.

import { NavigationRoot } from '@platform/navigation/NavigationRoot';
import { Navigation } from '@platform/navigation/navigation';
import { registerComponent } from '@platform/navigation/screen_registry';
import { AlertHost } from '@platform/react_native/AlertHost';
import { alertQueue } from '@platform/react_native/alert';
import type { ComponentType, ReactNode } from 'react';
import { afterEach, beforeEach, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Screens } from '@/constants';
import type { ReactionModel } from '@/database/models/reaction';
import { setCurrentTeamId } from '@/database/operator/system_values';
import { newChannel, newRecord, save } from '@/database/testing/test_database';
import { apiUser } from '@/database/testing/test_records';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { setLogSink } from '@/utils/log';
import { openTestServer } from './test_server';

export const button = (name: string) => page.getByRole('button', { name, exact: true });

/** The database has the channel "c1" in the current team "t1", and the users "me" and "ann". */
export function openTestPostScreens(screens: Record<string, ComponentType<never>>) {
  let server: Awaited<ReturnType<typeof openTestServer>>;
  const register = (name: string, Screen: ComponentType<never>) => {
    const Drawn = Screen as ComponentType<object>;
    registerComponent(name, () => (props: object) => server.frame(<Drawn {...props} />));
  };

  beforeEach(async () => {
    setLogSink(() => {}); // these tests have no server, so every request fails
    await page.viewport(390, 844);
    server = await openTestServer();
    const { database, operator } = server;
    await setCurrentTeamId(operator, 't1');
    await operator.handleUsers({ users: [apiUser('me'), apiUser('ann')], prepareRecordsOnly: false });
    await save(database, newChannel(database, 'c1', { name: 'boats', teamId: 't1', type: 'O' }));
    for (const [name, Screen] of Object.entries(screens)) register(name, Screen);
  });
  afterEach(async () => {
    NavigationStoreSingleton.reset();
    vi.restoreAllMocks();
    await server.close();
    alertQueue.reset();
  });

  return {
    getServer: () => server,

    /** Draws the content as the first screen. */
    async show(content?: ReactNode) {
      register(Screens.HOME, () => content);
      await render(
        <div style={{ inset: 0, position: 'fixed' }}>
          <NavigationRoot />
          <AlertHost />
        </div>,
      );
      await Navigation.setRoot({ name: Screens.HOME });
    },

    /** Adds a reaction to the post "p1". */
    async react(userId: string, emojiName: string, createAt = 1) {
      const { database } = server;
      const values = { userId, emojiName, createAt, postId: 'p1' };
      const reaction = newRecord<ReactionModel>(database, 'Reaction', { id: `${emojiName}-${userId}`, ...values });
      await save(database, reaction);
      return reaction;
    },
  };
}
