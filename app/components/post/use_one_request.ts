import { useState } from 'react';

/** For buttons that wait for a request: until it has ended, another one under the same key isn't started. */
export const useOneRequest = () => useState(makeRequests)[0];

function makeRequests() {
  const running = new Set<string>();
  return {
    isAnyRunning: () => running.size > 0,

    async run(request: () => Promise<unknown>, key = '') {
      if (running.has(key)) return;
      running.add(key);
      await request().finally(() => running.delete(key));
    },
  };
}
