import type { Locator, Page, ViewportSize } from 'playwright';
import { expect, onTestFinished } from 'vitest';
import { type DeviceName, openBrowserOn } from '../devices';
import { closeHints } from '../hints';
import { keepPace } from '../pace';
import { findBarriers } from './barriers';

interface PersonalDevice {
  device: DeviceName;
  viewport?: ViewportSize;
}

/** Somebody with a browser of their own, who has only a finger and a keyboard. */
export class Person {
  /** Errors that the page didn't catch, and breaches of its policy. */
  readonly troubles: string[] = [];

  static async signIn(origin: string, name: string, { device, viewport }: PersonalDevice) {
    const { context, page } = await openBrowserOn(device, { microphone: true, viewport });
    onTestFinished(() => context.close());
    const person = new Person(page);
    await closeHints(person.page);
    await person.page.goto(origin);
    await person.type('Email or Username', name);
    await person.type('Password', 'secret');
    await person.meetsNoBarrier();
    await person.press('Log In');
    return person;
  }

  private constructor(readonly page: Page) {
    keepPace(page);
    page.on('pageerror', ({ message }) => this.troubles.push(message));
    page.on('console', (line) => /Content Security Policy/.test(line.text()) && this.troubles.push(line.text()));
  }

  /** Of the elements found, those that are visible and not covered. */
  inFront = (found: Locator) => found.and(this.page.locator(':not([inert] *)')).filter({ visible: true });

  text = (text: string | RegExp) => this.inFront(this.page.getByText(text, { exact: true }));

  /** The last button with this name, which is that of the newest post. */
  button = (name: string | RegExp) => this.inFront(this.page.getByRole('button', { name, exact: true })).last();

  sees = (text: string | RegExp) => this.text(text).first().waitFor();

  tap = (text: string | RegExp) => this.text(text).first().tap();

  press = (name: string | RegExp) => this.button(name).tap();

  tapId = (id: string) => this.inFront(this.page.getByTestId(id)).tap();

  /** Looks again while there is a barrier, since a screen may still be on its way in. */
  meetsNoBarrier = () => expect.poll(() => findBarriers(this.page), { timeout: 60_000 }).toEqual([]);

  field = (name: string | RegExp) =>
    this.inFront(this.page.getByRole('textbox', { name }).or(this.page.getByRole('searchbox', { name })));

  async type(name: string | RegExp, text: string) {
    await this.field(name).tap();
    await this.field(name).press('End');
    await this.page.keyboard.type(text);
  }

  async confirm(name: string) {
    const answer = this.page.getByRole('alertdialog').getByRole('button', { name });
    await answer.waitFor();
    await this.meetsNoBarrier();
    await answer.tap();
  }

  async send(message: string) {
    await this.type(/^(Write to|Reply to)/, message);
    await this.press('Send message');
    await this.inFront(this.page.getByRole('article')).filter({ hasText: message }).waitFor();
  }

  /** Chooses an option from the menu of a post. */
  async choose(message: string | RegExp, option: string) {
    const menu = this.page.getByTestId('post_options.screen');
    await this.text(message).last().hover();
    await this.page.mouse.down();
    await menu.waitFor();
    await this.page.mouse.up();
    await this.meetsNoBarrier();
    await menu.getByRole('button', { name: option, exact: true }).tap();
    await menu.waitFor({ state: 'detached' });
  }
}
