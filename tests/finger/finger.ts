import { setTimeout as wait } from 'node:timers/promises';
import type { Random } from '@server/seed/random';
import type { CDPSession, Page } from 'playwright';
import { look, PRESSABLE, type Sight, type Target } from './sight';

const TEXTS = [
  ...['a', 'har', 'cleo', 'Ahoy there', ' ', '@', '@cl', '~', ':sm', ':+1:', '/', '/weather ', '/report', 'in:'],
  ...['**bold** `code', '[a](', '$\\frac{1$', '%_\\"\'', '(.*', '😀 مرحبا', 'https://example.com/a', 'long'.repeat(80)],
];
const KEYS = ['Enter', 'Enter', 'Backspace', 'Tab', 'ArrowUp', 'Escape'];
export const HOLD_MS = 600;
/** The finger looks at so many targets, and takes the one that it has pressed least. */
const CANDIDATES = 5;

/** To the right and down, in a fifth of the swipe. */
const SWIPES: readonly [number, number][] = [
  [0, 60],
  [0, -60],
  [0, -60],
  [40, 0],
  [-40, 0],
];

interface Point {
  x: number;
  y: number;
  /** Half the breadth of the finger. */
  radius?: number;
}

/** Does random things to a page, one at a time. Each move gives what it was. */
export class Finger {
  readonly #page: Page;
  readonly #touch: CDPSession;
  readonly #random: Random;
  readonly #presses = new Map<string, number>();

  constructor(page: Page, touch: CDPSession, random: Random) {
    this.#page = page;
    this.#touch = touch;
    this.#random = random;
  }

  /** What the page shows. Undefined while another page takes its place. */
  look = (): Promise<Sight | undefined> => this.#page.evaluate(look, PRESSABLE).catch(() => undefined);

  async move(sight: Sight): Promise<string> {
    const chance = this.#random();
    const target = this.#choose(sight.targets);
    if (chance < 0.02) return this.#turn();
    if (chance < 0.06) return this.#goBack(sight);
    if (!target) return 'nothing to press yet';
    if (chance < 0.12) return this.swipe(target);
    if (target.isField) return this.#type(target);
    if (chance < 0.22) return this.press(target, 'hold', HOLD_MS);
    return chance < 0.32 ? this.tapTwice(target) : this.press(target, 'tap');
  }

  /** Goes back, by the browser's button or by Escape. On the first screen the button would leave the app. */
  async #goBack({ cover }: Sight) {
    if (this.#random() < 0.5 || cover === undefined) return this.escape();
    await this.#page.evaluate(() => history.state?.step && history.back()).catch(() => {});
    return 'back';
  }

  /** Goes back in a way that never leaves the app. */
  async escape() {
    await this.#page.keyboard.press('Escape');
    return 'key Escape';
  }

  async tapAny(targets: Target[]) {
    const target = this.#choose(targets);
    return target ? this.press(target, 'tap') : 'nothing to tap';
  }

  pick = <Entry>(list: readonly Entry[]) => list[Math.floor(this.#random() * list.length)];

  /** Chooses a target that was seldom pressed, which leads into the app's corners. Logging out would end the walk. */
  #choose(targets: Target[]) {
    const staying = targets.filter(({ name }) => !/log ?out/i.test(name));
    const count = (target: Target) => this.#presses.get(kindOf(target)) ?? 0;
    const some = Array.from({ length: CANDIDATES }).flatMap(() => this.pick(staying) ?? []);
    const [target] = some.sort((one, other) => count(one) - count(other));
    if (target) this.#presses.set(kindOf(target), count(target) + 1);
    return target;
  }

  async press(target: Target, verb: string, ms = 0) {
    await this.recognise(target);
    await this.touch(target, ms);
    return `${verb} "${target.name}"`;
  }

  /** Waits until what lies there has stood for long enough to be pressed. */
  recognise = ({ x, y }: Point) =>
    this.#page.evaluate((at) => recognise(document.elementFromPoint(at.x, at.y)), { x, y }).catch(() => undefined);

  async touch(point: Point, ms = 0, time = Date.now()) {
    await this.#send('touchStart', point, time);
    await wait(ms);
    await this.#send('touchEnd', undefined, time + ms);
  }

  /** To the page, `pause` is exact even when it was too busy to hear of the second tap in time. */
  async tapTwice(target: Target, pause = this.#random() * 150) {
    await this.recognise(target);
    const time = Date.now();
    await this.touch(target, 0, time);
    await wait(time + pause - Date.now());
    await this.touch(target, 0, time + pause);
    return `tap twice "${target.name}"`;
  }

  /** Moves five times as far as the direction says. */
  async swipe({ name, x, y }: Target, [right, down] = this.pick(SWIPES) ?? [0, 0]) {
    await this.#send('touchStart', { x, y });
    for (let part = 1; part <= 5; part++) await this.#send('touchMove', { x: x + part * right, y: y + part * down });
    await this.#send('touchEnd');
    return `swipe ${right},${down} from "${name}"`;
  }

  async #type(field: Target) {
    const [text = '', key = ''] = [this.pick(TEXTS), this.#random() < 0.4 ? this.pick(KEYS) : 'End'];
    await this.press(field, 'tap');
    await this.#page.keyboard.insertText(text);
    await this.#page.keyboard.press(key);
    return `type ${JSON.stringify(text.slice(0, 20))} and ${key} into "${field.name}"`;
  }

  async #turn() {
    const { width, height } = this.#page.viewportSize() ?? { width: 0, height: 0 };
    await this.#page.setViewportSize({ width: height, height: width });
    return `turn to ${height}×${width}`;
  }

  #send(type: 'touchStart' | 'touchMove' | 'touchEnd', point?: Point, time = Date.now()) {
    return this.#touch.send('Input.dispatchTouchEvent', {
      type,
      timestamp: time / 1000,
      touchPoints: point ? [{ x: point.x, y: point.y, radiusX: point.radius, radiusY: point.radius }] : [],
    });
  }
}

/** The kind of a target. Rows whose names differ only from a record's id on are of one kind, as are all emojis. */
export const kindOf = ({ name }: Target) => name.replace(/[a-z0-9]{26}.*|:.*:/, '');
