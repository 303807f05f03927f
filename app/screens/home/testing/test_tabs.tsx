// Draws the content of one tab among others, and makes the server's answers for it.

import { type TabNavigation, Tabs } from '@platform/navigation/Tabs';
import type { ReactNode } from 'react';
import type { ApiPostList } from '@/types/post';

/** `content` is in the first tab, "own". The second one, "other", is empty. */
export function testTabs(content: ReactNode) {
  let navigation: TabNavigation;
  const tabs = [
    { name: 'own', render: () => content },
    { name: 'other', render: () => null },
  ];
  const keep = (bar: { navigation: TabNavigation }) => {
    navigation = bar.navigation;
    return null;
  };
  return {
    element: <Tabs tabs={tabs} renderBar={keep} />,
    async navigate(name: 'own' | 'other', params?: Record<string, unknown>) {
      navigation.navigate(name, params);
      await new Promise((resolve) => setTimeout(resolve, 50)); // until a hidden tab rests
    },
  };
}

/** A list of posts by ann in the channel "c1", newest first. Each message is also the id of its post. */
export function postList(...messages: string[]) {
  const now = Date.now();
  const posts = messages.map((message, index) => {
    const create_at = now - index;
    return { id: message, message, channel_id: 'c1', user_id: 'ann', create_at, update_at: create_at, delete_at: 0 };
  });
  return { order: messages, posts: Object.fromEntries(posts.map((post) => [post.id, post])) } as ApiPostList;
}
