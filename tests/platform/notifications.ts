import * as credentials from '@platform/credentials/credentials';
import { Notifications } from '@platform/notifications/notifications';
import type { Block } from './Block';

export const notifications: Block = {
  title: 'Notifications',
  actions: {
    /** After this the block's answer is always the last event. */
    Register: async (_, tell) => {
      const seen = (event: string) => (notification: { body: string }) => tell(`${event}: ${notification.body}`);
      Notifications.addListener('opened', seen('opened'));
      Notifications.addListener('receivedInForeground', seen('in front'));
      Notifications.addListener('receivedInBackground', seen('in the background'));
      const registered = new Promise((resolve) => {
        Notifications.addListener('registered', ({ deviceToken }) => resolve(deviceToken));
      });
      await Notifications.requestPermission();
      await Notifications.register();
      return registered;
    },
    'Sign in to server': (serverUrl) => credentials.set(serverUrl, 'token'),
    'Mark of server': Notifications.serverMark,
    'What opened the app': Notifications.getInitialNotification,
    'Show delivered': async () => (await Notifications.getDelivered()).map(({ body }) => body),
    'Remove of server': (serverUrl) => Notifications.removeDelivered(serverUrl),
  },
};
