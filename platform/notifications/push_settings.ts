/** What the app stores for the service worker, which has neither the app's databases nor its texts. */
import { secrets } from '@platform/credentials/credentials';

export interface PushServer {
  url: string;
  /** Shows in each notification where there are several servers. */
  name?: string;
  /** The title that shows in place of the server's messages, where a lock guards them. */
  cover?: string;
}

/** Tells at `dueAt` that the server's session has ended. */
interface SessionReminder {
  id: number;
  serverUrl: string;
  /** Milliseconds since the epoch. */
  dueAt: number;
  title: string;
  body: string;
}

export interface PushTexts {
  /** Stands for a message that came without its text. */
  newMessages: string;
  reply: string;
  notSent: string;
  sessionExpired: string;
}

export interface PushSettings {
  /** The servers that the device is signed in to. */
  servers: PushServer[];
  reminders: SessionReminder[];
  texts: PushTexts;
}

const NAME = 'push settings';
const DEFAULTS: PushSettings = {
  servers: [],
  reminders: [],
  texts: {
    newMessages: 'New Messages',
    reply: 'Reply',
    notSent: 'Message not sent',
    sessionExpired: 'Session Expired',
  },
};

export const readPushSettings = async () => parse(await secrets.get(NAME));

/** Changes are made in the order of the calls, and `readPushSettings` gives them even before they are stored. */
export const changePushSettings = (change: (settings: PushSettings) => Partial<PushSettings>) =>
  secrets.change(NAME, (text) => {
    const settings = parse(text);
    return JSON.stringify({ ...settings, ...change(settings) });
  });

function parse(text = '{}'): PushSettings {
  const stored: Partial<PushSettings> = JSON.parse(text);
  return { ...DEFAULTS, ...stored, texts: { ...DEFAULTS.texts, ...stored.texts } }; // an earlier version knew fewer texts
}
