import { PREFIX } from '@server/call/voice_call';
import {
  ChannelMessage,
  type Description,
  packDescription,
  readChannelMessage,
  unpackDescription,
  writeChannelMessage,
} from '@server/call/wire';
import { PlainCaller } from '@server/testing/plain_caller';
import type { Browser, Page } from 'playwright';
import { expect } from 'vitest';
import { startCaller } from './caller_page';

/** Someone in a call with real sound, from a page that has nothing of the app. Unlike the app, it can share a screen. */
export class Caller {
  readonly plain: PlainCaller;
  readonly #page: Page;

  /** The browser has to be started with FAKE_MEDIA. */
  static async join(
    browser: Browser,
    url: string,
    {
      name,
      channel = 'town-square',
      dcSignaling = true,
    }: { name: string } & { channel?: string | undefined; dcSignaling?: boolean | undefined },
  ) {
    const [plain, page] = await Promise.all([PlainCaller.connect(url, name, channel), browser.newPage()]);
    await page.goto(url);
    await page.exposeFunction('sendDescription', (description: Description) => plain.describe(description));
    await page.exposeFunction('packMessage', (description: Description) => [
      ...writeChannelMessage(ChannelMessage.SDP, packDescription(description)),
    ]);
    await page.exposeFunction('unpackMessage', (bytes: number[]) =>
      unpackDescription(readChannelMessage(Uint8Array.from(bytes)).payload),
    );
    plain.client.onEvent = ({ event, data }) => {
      // The page may be closed by now.
      if (event === `${PREFIX}signal`)
        page.evaluate((text) => caller.signal(JSON.parse(text)), String(data.data)).catch(() => {});
    };
    await plain.join({ dcSignaling });
    await page.evaluate(startCaller, dcSignaling);
    return new Caller(plain, page);
  }

  private constructor(plain: PlainCaller, page: Page) {
    this.plain = plain;
    this.#page = page;
  }

  async talk() {
    await this.#page.evaluate(() => caller.talk());
    this.plain.say('unmute');
  }

  async shareScreen() {
    this.plain.say('screen_on');
    await expect.poll(() => this.plain.call()).toMatchObject({ screen_sharing_session_id: this.plain.sessionId });
    await this.#page.evaluate(() => caller.share());
  }

  received = () => this.#page.evaluate(() => caller.received());
}
