/*
 * Lists, searches, creates and deletes custom emojis and serves their pictures. The store keeps
 * emojis by name but pictures by the emoji's id, so lookups by name are direct, while routes with
 * an id go through `findEmoji`. New ones pass through `addEmoji`, which fills both maps and leaves
 * the checks of name and permission to its caller.
 */
import { created, invalid, notFound, Refusal } from '@server/http/answer';
import type { Call } from '@server/http/call';
import { routes } from '@server/http/router';
import { demand } from '@server/role/roles';
import type { Picture, Store } from '@server/store';
import { show, uploaded } from '@server/user/pictures';
import { Permissions } from '@/constants/permissions';
import { WebsocketEvents } from '@/constants/websocket_events';
import type { ApiCustomEmoji } from '@/types/emoji';

export const emojiRoutes = routes({
  'GET /emoji': (call) => call.page([...call.store.emojis.values()].sort(byName)),
  'POST /emoji/search': ({ store, body }) =>
    body.flag('prefix_only')
      ? beginningWith(store, body.text('term'))
      : [...store.emojis.values()].filter(({ name }) => name.includes(body.text('term').toLowerCase())).sort(byName),
  'GET /emoji/name/:name': (call) => {
    const emoji = call.store.emojis.get(call.part('name'));
    if (!emoji) throw notFound('emoji');
    return emoji;
  },
  'GET /emoji/:emoji/image': (call) => {
    const picture = call.store.pictures.get(findEmoji(call).id);
    if (!picture) throw notFound('picture');
    return show(picture);
  },
  'POST /emoji': (call) => {
    demand(call.chat, call.user.id, { permission: Permissions.CREATE_EMOJIS });
    // If the field can't be read as a record with a name, the name is searched for in its raw
    // text.
    const name = call.body.fields('emoji').text('name') || nameIn(call.body.text('emoji'));
    // Lower case only, which is why both searches turn their term into lower case before
    // comparing.
    if (!/^[a-z0-9_+-]{1,64}$/.test(name)) throw invalid('name');
    // Needed because `addEmoji` would put the new emoji in the place of the old one under the same
    // name.
    if (call.store.emojis.has(name)) {
      throw new Refusal(
        400,
        'api.emoji.create.duplicate.app_error',
        'Another emoji with the same name already exists.',
      );
    }
    const emoji = addEmoji(call.store, name, { creator_id: call.user.id, picture: uploaded(call.files) });
    // The event carries the emoji as JSON text within its data, not as an object.
    call.chat.hub.send(WebsocketEvents.EMOJI_ADDED, { emoji: JSON.stringify(emoji) });
    return created(emoji);
  },
  'DELETE /emoji/:emoji': (call) => {
    // Looked up before the permission is checked, since the creator decides which permission is
    // needed. An unknown id therefore gives "not found" to everybody.
    const emoji = findEmoji(call);
    const own = emoji.creator_id === call.user.id;
    demand(call.chat, call.user.id, { permission: own ? Permissions.DELETE_EMOJIS : Permissions.DELETE_OTHERS_EMOJIS });
    call.store.emojis.delete(emoji.name);
  },
});

export function addEmoji(
  store: Store,
  name: string,
  { creator_id, picture }: { creator_id: string; picture: Picture },
) {
  const now = store.now();
  const emoji: ApiCustomEmoji = { id: store.newId(), name, creator_id, create_at: now, update_at: now, delete_at: 0 };
  store.emojis.set(name, emoji);
  store.pictures.set(emoji.id, picture);
  return emoji;
}

function findEmoji(call: Call<'emoji'>) {
  // Walks through the emojis, because the map's keys are names and not ids.
  for (const emoji of call.store.emojis.values()) if (emoji.id === call.part('emoji')) return emoji;
  throw notFound('emoji');
}

const beginningWith = (store: Store, start: string) =>
  [...store.emojis.values()].filter(({ name }) => name.startsWith(start.toLowerCase())).sort(byName);

/**
 * Never has to return 0, as names are unique in the map.
 */
const byName = (a: ApiCustomEmoji, b: ApiCustomEmoji) => (a.name < b.name ? -1 : 1);

/** The name in an emoji's record, which comes as JSON text in the same form as the picture. */
function nameIn(text: string) {
  // `{"name":"boat"}` gives `boat`. Without a match the name is empty, and the route's check of
  // the name then refuses it.
  const [, name = ''] = /"name"\s*:\s*"([^"]*)"/.exec(text) ?? [];
  return name;
}
