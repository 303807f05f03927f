import type { Page } from 'playwright';

/** The section of the platform's page that tries one facility. */
export class PressedBlock {
  readonly #section;

  constructor(page: Page, title: string) {
    this.#section = page.getByRole('region', { name: title, exact: true });
  }

  async press(button: string, typed = '') {
    await this.#section.getByRole('textbox').fill(typed);
    await this.#section.getByRole('button', { name: button, exact: true }).click();
  }

  /** Presses a button and waits for its answer. */
  async ask(button: string, typed = '') {
    await this.press(button, typed);
    return this.#section.getByRole('status').filter({ hasNotText: '…' }).textContent();
  }

  /** What the block shows last. */
  readonly answer = () => this.#section.getByRole('status').textContent();
}
