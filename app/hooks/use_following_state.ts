import { useState } from 'react';

/** A state that starts as `given` and is set to it again whenever `given` changes. */
export function useFollowingState<Value>(given: Value) {
  const [value, setValue] = useState(given);
  const [followed, setFollowed] = useState(given);
  if (!Object.is(followed, given)) {
    setFollowed(given);
    setValue(given);
  }
  return [value, setValue] as const;
}
