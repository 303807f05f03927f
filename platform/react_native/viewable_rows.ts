const PAUSE_MS = 100; // between two calls of `#look` while the list scrolls

export interface ViewabilityConfig {
  /** How much of a row must be seen, in per cent. Of a row higher than the list: how much of the list it fills. */
  itemVisiblePercentThreshold?: number | null;
  /** How long a row must be seen, in ms. */
  minimumViewTime?: number | null;
}

/** Reports which rows of a scrolling list are in view, in the order of their index, whenever that changes. */
export class ViewableRows<Row extends { index: number }> {
  readonly #share: number;
  readonly #time: number;
  readonly #report: (rows: Row[]) => void;
  readonly #rows = new Map<Element, Row>();
  /** Since when a row has been in view. */
  readonly #since = new Map<Element, number>();
  readonly #sizes = new ResizeObserver(() => this.#plan(PAUSE_MS));
  #reported: Element[] = [];
  #scroller?: Element;
  #timer?: ReturnType<typeof setTimeout>;
  #due = 0;

  constructor(report: (rows: Row[]) => void, config: ViewabilityConfig = {}) {
    this.#report = report;
    this.#share = (config.itemVisiblePercentThreshold ?? 50) / 100;
    this.#time = config.minimumViewTime ?? 250;
  }

  /** Adds a row. Returns a function that removes it. */
  attach(element: Element, row: Row) {
    this.#rows.set(element, row);
    this.#sizes.observe(element); // `#sizes` reports each new row at once, which plans a look
    return () => {
      this.#rows.delete(element);
      this.#since.delete(element);
      this.#sizes.unobserve(element);
      if (this.#rows.size) this.#plan(PAUSE_MS);
      else this.#rest();
    };
  }

  #rest() {
    clearTimeout(this.#timer);
    this.#due = 0;
  }

  #follow(scroller: Element) {
    if (scroller === this.#scroller) return;
    this.#scroller = scroller;
    scroller.addEventListener('scroll', () => this.#plan(PAUSE_MS), { passive: true });
  }

  #plan(delay: number) {
    const due = performance.now() + delay;
    if (this.#due > performance.now() && this.#due <= due) return;
    clearTimeout(this.#timer);
    this.#due = due;
    this.#timer = setTimeout(() => this.#look(), delay);
  }

  #look() {
    this.#due = 0;
    const [row] = this.#rows.keys();
    if (!row) return;
    if (!this.#scroller?.contains(row)) this.#follow(scrollerOf(row));
    const now = performance.now();
    const view = this.#scroller?.getBoundingClientRect();
    if (!view) return;
    for (const element of this.#rows.keys()) {
      if (!this.#isInView(element.getBoundingClientRect(), view)) this.#since.delete(element);
      else if (!this.#since.has(element)) this.#since.set(element, now);
    }
    const waits = [...this.#since.values()].map((since) => since + this.#time - now).filter((wait) => wait > 0);
    if (waits.length) this.#plan(Math.min(...waits));
    this.#compare([...this.#since].filter(([, since]) => since + this.#time <= now).map(([element]) => element));
  }

  #isInView(row: DOMRect, view: DOMRect) {
    const seen = Math.min(row.bottom, view.bottom) - Math.max(row.top, view.top);
    return seen > 0 && seen >= this.#share * Math.min(row.height, view.height);
  }

  #compare(viewable: Element[]) {
    if (viewable.length === this.#reported.length && viewable.every((element) => this.#reported.includes(element)))
      return;
    this.#reported = viewable;
    const rows = viewable.flatMap((element) => this.#rows.get(element) ?? []);
    this.#report(rows.sort((a, b) => a.index - b.index));
  }
}

function scrollerOf(element: Element): Element {
  const parent = element.parentElement;
  if (!parent) return element;
  return /auto|scroll/.test(getComputedStyle(parent).overflowY) ? parent : scrollerOf(parent);
}
