import { setTimeout as wait } from 'node:timers/promises';
import type { HostedApp } from '../hosted_app';
import { type Finger, HOLD_MS } from './finger';
import type { Sight, Target } from './sight';
import { FORGET, HOME, isPartOfHome, RELOAD, type ScreenName, WAYS, type Way } from './ways';

/** How often to look for something that should come. */
const PATIENCE = 60;
/** How often to look at a screen with nothing to press, as while a sheet closes. */
const EMPTY_LOOKS = 10;
const LOOK_PAUSE = 100;
/** Sooner, the next tap could be the second of a double tap to the app. */
const PACE_MS = 500;
const MOST_STEPS_BACK = 6;
/** Closes a hint, or an alert that only tells something. */
const HINT = /^(Dismiss|Close|Remind Me Later|OK)$/;

interface Tools {
  app: HostedApp;
  /** The address of the chat server. */
  url: string;
  finger: Finger;
  isTablet: boolean;
}

/** Leads a finger to the app's screens. */
export class Guide {
  readonly #tools: Tools;

  constructor(tools: Tools) {
    this.#tools = tools;
  }

  /** Leads to a screen. Gives what it shows, or undefined if there was no way. */
  async leadTo(screen: ScreenName): Promise<Sight | undefined> {
    const way: Way = WAYS[screen];
    for (const step of way[0] === FORGET ? way : [HOME, ...way]) if (!(await this.#take(step))) return undefined;
    const frame = isPartOfHome(screen, this.#tools.isTablet) ? 'Home' : screen;
    return this.#await((sight) => sight.screen === frame && sight.targets.length > 0 && sight);
  }

  /** Finds something on the screen that the finger is on, or was on before it pressed something. */
  async findAgain(screen: ScreenName, wanted: string | RegExp): Promise<Target | undefined> {
    const isWanted = ({ name }: Target) => (typeof wanted === 'string' ? name === wanted : wanted.test(name));
    const find = ({ targets }: Sight) => targets.find(isWanted);
    for (let steps = 0; steps < 3; steps++) {
      const sight = await this.rest();
      const found = find(sight);
      if (found) return found;
      if (sight.screen === 'Home') break;
      await this.#tools.finger.escape();
    }
    const sight = await this.leadTo(screen);
    return sight && find(sight);
  }

  /** Waits until nothing moves any more, and gives what shows then. */
  async rest(): Promise<Sight> {
    let last = '';
    for (let looks = 0; ; looks++) {
      const sight = await this.#tools.finger.look();
      const now = JSON.stringify(sight?.targets);
      const isSettled = now === last && (sight?.targets.length || looks > EMPTY_LOOKS);
      if (sight && (isSettled || looks > PATIENCE)) return sight;
      if (looks > PATIENCE) throw new Error('The page can’t be looked at');
      last = now;
      await wait(LOOK_PAUSE);
    }
  }

  /** Looks until `find` gives something. Closes the hints of a first visit. */
  async #await<Found>(find: (sight: Sight) => Found | undefined | false): Promise<Found | undefined> {
    for (let looks = 0; looks < PATIENCE; looks++) {
      const sight = await this.rest();
      const found = find(sight);
      if (found) return found;
      const hint = sight.screen === '' && sight.targets.find(({ name }) => HINT.test(name));
      if (hint) await this.#tools.finger.press(hint, 'tap');
      await wait(LOOK_PAUSE);
    }
    return undefined;
  }

  /** Gives false if there is nothing to press for this step. */
  async #take(step: string): Promise<boolean> {
    const { app, finger, url } = this.#tools;
    const deeds: Record<string, () => Promise<unknown>> = {
      [FORGET]: () => this.#forget(),
      [HOME]: () => this.#goHome(),
      [RELOAD]: () => app.page.reload(),
    };
    const deed = deeds[step];
    if (deed) return deed().then(() => true);
    const [, verb = 'tap', words = ''] = step.match(/^(?:(hold|swipe|type) )?(.*)$/) ?? [];
    if (verb === 'type') {
      await app.page.keyboard.press('ControlOrMeta+a');
      await app.page.keyboard.insertText(words.replace('URL', url));
      return true;
    }

    const target = await this.#await(({ targets }) => targets.find(({ name }) => name.includes(words)));
    if (!target) return false;
    if (verb === 'swipe') await finger.swipe(target, [-40, 0]);
    else await finger.press(target, verb, verb === 'hold' ? HOLD_MS : 0);
    await wait(PACE_MS);
    return true;
  }

  async #goHome() {
    const { app, finger, url } = this.#tools;
    for (let steps = 0; steps < MOST_STEPS_BACK; steps++) {
      const { screen } = await this.rest();
      if (screen === 'Home') return (await this.#take('tab_bar.home')) && this.#take('Harbour'); // the team
      await finger.escape();
    }
    await this.#forget();
    await app.signIn(url, 'ann');
    return app.page.getByTestId('tab_bar.home.tab').waitFor();
  }

  /** Makes the browser as new. */
  async #forget() {
    const { app } = this.#tools;
    await app.forgetVisits();
    // Without its service worker the app may load itself once more.
    await app.page.goto(app.origin).catch(() => app.page.waitForLoadState());
  }
}
