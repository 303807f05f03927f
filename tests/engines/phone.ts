import { type Driver, until } from './driver';

const PRESS_AGAIN_MS = 10_000;

/** A CSS selector, with the element's text where the selector isn't enough. Of several elements the last one counts. */
export type Target = readonly [selector: string, text?: string];

export const byId = (testId: string): Target => [`[data-testid="${testId}"]`];
export const byLabel = (label: string): Target => [`[aria-label="${label}"]`];
export const byText = (text: string): Target => ['div, span', text];

/** What a person does with a browser. */
export class Phone {
  constructor(readonly driver: Driver) {}

  /** `code` runs in the page, so it can use nothing but its arguments, which travel as JSON. */
  async run<Args extends unknown[], Result>(code: (...args: Args) => Result, ...args: Args): Promise<Awaited<Result>> {
    const call = `(${code})(...${JSON.stringify(args)})`;
    return JSON.parse(await this.driver.evaluate(`Promise.resolve(${call}).then((it) => JSON.stringify(it ?? null))`));
  }

  /** Opens an address and waits until the new page is there: a driver may answer while the old one still stands. */
  async open(address: string) {
    const birth = () => this.run(() => performance.timeOrigin);
    const old = await birth();
    await this.driver.goto(address);
    await until(address, async () => (await birth()) !== old);
  }

  text = () => this.run(() => document.body.textContent.replace(/\s/g, ' '));

  shows = (text: string) => until(`“${text}”`, async () => (await this.text()).includes(text));

  has = (target: Target) => this.run((selector) => document.querySelector(selector) !== null, target[0]);

  press = (target: Target) => until(target.join(' '), () => this.#tryPress(target));

  /** Presses until `hasHappened`, since the target may have moved from under a slow finger. */
  async pressFor(target: Target, hasHappened: () => Promise<boolean>) {
    let pressedAt = 0;
    await until(`what ${target.join(' ')} does`, async () => {
      if (await hasHappened()) return true;
      if (Date.now() - pressedAt > PRESS_AGAIN_MS && (await this.#tryPress(target))) pressedAt = Date.now();
      return false;
    });
  }

  async type(field: Target, text: string) {
    await this.pressFor(field, () =>
      this.run((selector) => document.activeElement?.matches(selector) === true, field[0]),
    );
    const actions = [...text].flatMap((value) => ['keyDown', 'keyUp'].map((type) => ({ type, value })));
    await this.driver.act({ type: 'key', id: 'keys', actions });
    const value = () => this.run((selector) => document.querySelector<HTMLInputElement>(selector)?.value, field[0]);
    await until(`“${text}” in its field`, async () => (await value())?.endsWith(text));
  }

  /** Presses the target if it stands still and nothing covers it. Else gives false. */
  async #tryPress(target: Target) {
    const point = await this.run(pointOf, target);
    if (!point) return false;
    const actions = [
      { type: 'pointerMove', ...point },
      { type: 'pointerDown', button: 0 },
      { type: 'pointerUp', button: 0 },
    ];
    const parameters = { pointerType: this.driver.pointerType };
    await this.driver.act({ type: 'pointer', id: 'pointer', parameters, actions });
    return true;
  }
}

/** Runs in the page. */
async function pointOf([selector, text]: Target) {
  const element = [...document.querySelectorAll(selector)].findLast(
    (one) => !one.closest('[inert]') && (!text || one.textContent === text),
  );
  if (!element) return undefined;
  const before = element.getBoundingClientRect();
  await new Promise((resolve) => setTimeout(resolve, 200));
  const { left, top, width, height } = element.getBoundingClientRect();
  const [x, y] = [Math.round(left + width / 2), Math.round(top + height / 2)];
  if (y < 0 || y > innerHeight) element.scrollIntoView({ block: 'center' });
  return left === before.left && top === before.top && element.contains(document.elementFromPoint(x, y)) && { x, y };
}
