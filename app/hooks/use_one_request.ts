import { DOUBLE_TAP_MS } from '@platform/react_native/taps';
import { useState } from 'react';

/**
 * Returns a function that starts a request, unless one with the same key still runs or began within `DOUBLE_TAP_MS`: a
 * server may answer before the second tap of a double tap, which would then undo what the first one did.
 */
export const useOneRequest = () => useState(makeRequests)[0];

function makeRequests() {
  const held = new Set<string>();
  return {
    async run(request: () => unknown, key = '') {
      if (held.has(key)) return;
      held.add(key);
      const pause = new Promise((resolve) => setTimeout(resolve, DOUBLE_TAP_MS));
      try {
        await request();
      } finally {
        void pause.then(() => held.delete(key));
      }
    },
  };
}
