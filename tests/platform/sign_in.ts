import { openAuthSession } from '@platform/media/auth_session';
import { Linking } from '@platform/react_native/linking';
import type { Block } from './Block';

export const signIn: Block = {
  title: 'Sign-in window',
  actions: {
    Open: (loginUrl) => openAuthSession(loginUrl),
    'Hear links': (_, tell) => void Linking.addEventListener('url', ({ url }) => tell(`link: ${url}`)),
  },
};
