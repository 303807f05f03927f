/** What the app stores for the service worker, which has neither the app's databases nor its texts. */
import { secrets } from '@platform/credentials/credentials';

export interface PushServer {
  url: string;
  /** The title that shows in place of the server's messages, where a lock guards them. */
  cover?: string;
}

interface Reminder {
  id: number;
  serverUrl: string;
  /** Milliseconds since the epoch. */
  dueAt: number;
  title: string;
  body: string;
}

export interface PushTexts {
  reply: string;
  notSent: string;
  sessionExpired: string;
}

export interface PushSettings {
  /** The servers that the device is signed in to. */
  servers: PushServer[];
  reminders: Reminder[];
  texts: PushTexts;
}

const NAME = 'push settings';
const DEFAULTS: PushSettings = {
  servers: [],
  reminders: [],
  texts: { reply: 'Reply', notSent: 'Message not sent', sessionExpired: 'Session Expired' },
};

export const readPushSettings = async () => parse(await secrets.get(NAME));

/** Changes are made in the order of the calls, and `readPushSettings` gives them even before they are stored. */
export const changePushSettings = (change: (settings: PushSettings) => Partial<PushSettings>) =>
  secrets.change(NAME, (text) => {
    const settings = parse(text);
    return JSON.stringify({ ...settings, ...change(settings) });
  });

const parse = (text = '{}'): PushSettings => ({ ...DEFAULTS, ...JSON.parse(text) });
