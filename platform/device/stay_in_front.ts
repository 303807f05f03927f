/**
 * Tells whether the page has been visible and focused for `ms`, and again at each change. A page that has just come to
 * the front may get a press that was meant for what was in front before. Returns a function that stops this.
 */
export function followStayInFront(ms: number, tell: (hasStayed: boolean) => void) {
  const stopped = new AbortController();
  const { signal } = stopped;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const begin = () => {
    clearTimeout(timer);
    tell(false);
    if (document.visibilityState === 'visible' && document.hasFocus()) timer = setTimeout(tell, ms, true);
  };
  document.addEventListener('visibilitychange', begin, { signal });
  for (const event of ['focus', 'blur', 'pageshow']) window.addEventListener(event, begin, { signal });
  begin();
  return () => {
    clearTimeout(timer);
    stopped.abort();
  };
}
