/** What can be pressed without a `Press`. Pressables of react-native-web are among them. */
export const OTHER_PRESSABLES = 'a[href], button, input, textarea, select, [tabindex="0"]';

/**
 * The elements that may take the focus when `node` is removed, the best first. Some may be removed along with it:
 * choose the first one that is still there.
 *
 * In a message, they are the message, then the later and the earlier ones. If there is only one message, and in any
 * other region of the screen, what can be pressed after `node` follows, then what can be pressed before it. A region that
 * is none for screen readers says so by `data-region`.
 */
export function heirsOf(node: HTMLElement): HTMLElement[] {
  const article = node.closest('article');
  const screen = node.closest('[role=main], [role=dialog]');
  if (!screen || !(article || node.closest('[role=region], [data-region]'))) return [];
  const articles = article ? around(article, screen.querySelectorAll<HTMLElement>('article')) : [];
  if (articles.length > 1) return articles;
  return [...articles, ...around(node, screen.querySelectorAll(`:is(${OTHER_PRESSABLES}):not(:disabled)`))];
}

/** The element and all that follow it, then those before it, the nearest first. It needn't be one of them itself. */
function around(element: HTMLElement, all: Iterable<HTMLElement>): HTMLElement[] {
  const isBefore = (other: HTMLElement) =>
    Boolean(element.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_PRECEDING);
  const elements = [...all];
  return [...elements.filter((other) => !isBefore(other)), ...elements.filter(isBefore).reverse()];
}
