/** What the app leaves for the time when it is closed: the service worker has neither its databases nor its texts. */
import { secrets } from '@platform/credentials/credentials';

export interface PushServer {
  url: string;
  /** The title that shows in place of its messages, where a lock guards them. */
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
  /** Those that the device is signed in to. */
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

/** Changes follow one another, and `readPushSettings` gives them at once. */
export const changePushSettings = (change: (settings: PushSettings) => Partial<PushSettings>) =>
  secrets.change(NAME, (text) => {
    const settings = parse(text);
    return JSON.stringify({ ...settings, ...change(settings) });
  });

const parse = (text = '{}'): PushSettings => ({ ...DEFAULTS, ...JSON.parse(text) });
