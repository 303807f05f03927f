/** What can be pressed without a `Press`. Pressables of react-native-web are among them. */
export const OTHER_PRESSABLES = 'a[href], button, input, textarea, select, [tabindex="0"]';

/**
 * What may take the focus of something that goes, in this order, where it is still there by then. When a reaction or a
 * whole message goes, that is its message or the next one, and when a region of the screen or the only message goes, what
 * follows it.
 */
export function heirsOf(node: HTMLElement): HTMLElement[] {
  const article = node.closest('article');
  const screen = node.closest('[role=main], [role=dialog]');
  if (!screen || !(article || node.closest('[role=region]'))) return [];
  const articles = article ? around(article, screen.querySelectorAll<HTMLElement>('article')) : [];
  if (articles.length > 1) return articles;
  return [...articles, ...around(node, screen.querySelectorAll(`:is(${OTHER_PRESSABLES}):not(:disabled)`))];
}

/** The element and all that follow it, then those before it, the nearest first. */
function around(element: HTMLElement, all: Iterable<HTMLElement>): HTMLElement[] {
  const before = [...all];
  const after = before.splice(before.indexOf(element));
  return [...after, ...before.reverse()];
}
