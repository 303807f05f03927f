type Task = () => unknown;

const open = new Set<number>();
let lastHandle = 0;
let waiting: Task[] = [];
let timer: ReturnType<typeof setTimeout> | undefined;

/** Puts work off until movements are over: until `clearInteractionHandle` was called for each handle. */
export const InteractionManager = {
  createInteractionHandle() {
    open.add(++lastHandle);
    return lastHandle;
  },

  clearInteractionHandle(handle: number) {
    open.delete(handle);
    plan();
  },

  /** Never runs the task at once. The promise resolves or fails with the task. */
  runAfterInteractions(task: Task = () => {}) {
    let run: Task = () => {};
    const done = new Promise<void>((resolve, reject) => {
      run = () =>
        Promise.resolve()
          .then(task)
          .then(() => resolve(), reject);
    });
    waiting.push(run);
    plan();
    const cancel = () => {
      waiting = waiting.filter((other) => other !== run);
    };
    return Object.assign(done, { cancel });
  },

  reset() {
    open.clear();
    waiting = [];
  },
};

function plan() {
  if (timer || open.size || !waiting.length) return;
  timer = setTimeout(() => {
    timer = undefined;
    if (open.size) return; // a new handle was made meanwhile; clearing it calls `plan` again
    for (const run of waiting.splice(0)) run();
  });
}
