/** What can be pressed without a `Press`. Pressables of react-native-web are among them. */
export const OTHER_PRESSABLES = 'a[href], button, input, textarea, select, [tabindex="0"]';

/**
 * What may take the focus of something that goes, in this order, where it is still there by then. When a reaction or a
 * whole message goes, that is its message or the next one, and when a region of the screen goes, what follows it.
 */
export function heirsOf(node: HTMLElement): HTMLElement[] {
  const article = node.closest('article');
  const screen = node.closest('[role=main], [role=dialog]');
  if (!screen || !(article || node.closest('[role=region]'))) return [];
  const before = [
    ...screen.querySelectorAll<HTMLElement>(article ? 'article' : `:is(${OTHER_PRESSABLES}):not(:disabled)`),
  ];
  const after = before.splice(before.indexOf(article ?? node));
  return [...after, ...before.reverse()];
}
