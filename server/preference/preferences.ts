import type { Call } from '@server/http/call';
import { routes } from '@server/http/router';
import { demandSelf } from '@server/role/roles';
import type { Store } from '@server/store';
import { WebsocketEvents } from '@/constants/websocket_events';
import type { ApiPreference } from '@/types/preference';

export const preferenceRoutes = routes({
  'GET /users/:user/preferences': (call) => {
    demandSelf(call.chat, call.user.id, call.part('user'));
    return preferencesOf(call.store, call.part('user'));
  },
  'PUT /users/:user/preferences': (call) => {
    const preferences = readPreferences(call);
    setPreferences(call.store, preferences);
    const [first, ...others] = preferences;
    const broadcast = { user_id: call.part('user') };
    if (others.length) {
      const data = { preferences: JSON.stringify(preferences) };
      call.chat.hub.send(WebsocketEvents.PREFERENCES_CHANGED, data, broadcast);
    } else if (first) {
      call.chat.hub.send(WebsocketEvents.PREFERENCE_CHANGED, { preference: JSON.stringify(first) }, broadcast);
    }
  },
  'POST /users/:user/preferences/delete': (call) => {
    const preferences = readPreferences(call);
    const stored = call.store.preferences.get(call.part('user'));
    for (const preference of preferences) stored?.delete(keyOf(preference));
    const data = { preferences: JSON.stringify(preferences) };
    call.chat.hub.send(WebsocketEvents.PREFERENCES_DELETED, data, { user_id: call.part('user') });
  },
});

export const preferencesOf = (store: Store, userId: string) => [...(store.preferences.get(userId)?.values() ?? [])];

export const preference = (store: Store, userId: string, { category, name }: { category: string; name: string }) =>
  store.preferences.get(userId)?.get(keyOf({ category, name }))?.value;

function setPreferences(store: Store, preferences: ApiPreference[]) {
  for (const entry of preferences) {
    const stored = store.preferences.get(entry.user_id) ?? new Map<string, ApiPreference>();
    store.preferences.set(entry.user_id, stored.set(keyOf(entry), entry));
  }
}

function readPreferences(call: Call<'user'>): ApiPreference[] {
  demandSelf(call.chat, call.user.id, call.part('user'));
  return call.body.records().map((entry) => ({
    user_id: call.part('user'),
    category: entry.text('category'),
    name: entry.text('name'),
    value: entry.text('value'),
  }));
}

const keyOf = ({ category, name }: Pick<ApiPreference, 'category' | 'name'>) => `${category}\n${name}`;
