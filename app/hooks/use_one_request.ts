import { useState } from 'react';

/** Returns a function that starts a request, unless one with the same key is still running. */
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
