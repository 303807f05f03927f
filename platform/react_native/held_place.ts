/**
 * Keeps what is on screen in its place while rows above it come, go or grow. Safari before iOS 27 doesn't do so by
 * itself: https://developer.mozilla.org/en-US/docs/Web/CSS/overflow-anchor
 */
export class HeldPlace {
  readonly #list: HTMLElement;
  /** The rows on screen, with how far below the content's beginning each lay. */
  #rows: [row: Element, top: number][] = [];
  #offset = 0;

  constructor(list: HTMLElement) {
    this.#list = list;
  }

  /** How far the list was scrolled before the latest change. */
  get offset() {
    return this.#offset;
  }

  /**
   * Scrolls by as much as the rows on screen have moved since the last call. Does nothing in a list that is scrolled by
   * `start` or less.
   */
  hold(start: number) {
    const list = this.#list;
    if (!list.clientHeight) return; // it has no height while its screen is covered
    const moved = this.#offset > Math.max(start, 0) ? this.#leastMove() : 0;
    // If the list has become too short for its scroll position, the browser has scrolled it already.
    const isAtEnd = list.scrollTop + list.clientHeight >= list.scrollHeight - 1;
    if (Math.abs(moved) >= 1) list.scrollTop = Math.max(list.scrollTop, isAtEnd ? this.#offset : 0) + moved;
    this.#remember();
  }

  /**
   * How far the rows on screen have moved. The smallest move counts, since a row that has changed its place in the list
   * mustn't take the list along.
   */
  #leastMove() {
    const moves = this.#rows.filter(([row]) => row.isConnected).map(([row, top]) => this.#topOf(row) - top);
    return moves.sort((one, other) => Math.abs(one) - Math.abs(other))[0] ?? 0;
  }

  #remember() {
    const { top, bottom } = this.#list.getBoundingClientRect();
    const isOnScreen = (row: Element) => {
      const box = row.getBoundingClientRect();
      return box.bottom > top && box.top < bottom;
    };
    const rows = [...(this.#list.lastElementChild?.children ?? [])];
    this.#rows = rows.filter(isOnScreen).map((row) => [row, this.#topOf(row)]);
    this.#offset = this.#list.scrollTop;
  }

  #topOf = (row: Element) =>
    row.getBoundingClientRect().top - this.#list.getBoundingClientRect().top + this.#list.scrollTop;
}
