import { bytes, invalid, notFound } from '@server/http/answer';
import type { FilePart } from '@server/http/multipart';
import { routes } from '@server/http/router';
import { demand, demandSelf } from '@server/role/roles';
import type { Picture } from '@server/store';
import { announceTeam, findTeam } from '@server/team/teams';
import { Permissions } from '@/constants/permissions';
import { announceUser, findUser } from './people';

/** A user without a picture has their initial on a coloured square. */
export const pictureRoutes = routes({
  'GET /users/:user/image': (call) => {
    const { id, username } = findUser(call.store, call.part('user'));
    return show(call.store.pictures.get(id) ?? initial(username));
  },
  'POST /users/:user/image': (call) => {
    demandSelf(call.chat, call.user.id, call.part('user'));
    const user = findUser(call.store, call.part('user'));
    call.store.pictures.set(user.id, uploaded(call.files));
    user.last_picture_update = call.store.now();
    announceUser(call.chat, user);
  },
  'DELETE /users/:user/image': (call) => {
    demandSelf(call.chat, call.user.id, call.part('user'));
    const user = findUser(call.store, call.part('user'));
    call.store.pictures.delete(user.id);
    user.last_picture_update = call.store.now();
    announceUser(call.chat, user);
  },

  'GET /teams/:team/image': (call) => {
    const picture = call.store.pictures.get(call.part('team'));
    if (!picture) throw notFound('picture');
    return show(picture);
  },
  'POST /teams/:team/image': (call) => {
    const team = findTeam(call.store, call.part('team'));
    demand(call.chat, call.user.id, { permission: Permissions.MANAGE_TEAM, teamId: team.id });
    call.store.pictures.set(team.id, uploaded(call.files));
    team.last_team_icon_update = call.store.now();
    announceTeam(call.chat, team);
  },
});

/** The server's own drawings go out as PNG, as other chat servers send them. */
export const show = async ({ content, type }: Picture) =>
  typeof content === 'string'
    ? bytes(await (await import('./paint')).paint(content), 'image/png')
    : bytes(content, type);

export function uploaded([file]: FilePart[]): Picture {
  if (!file) throw invalid('image');
  return { content: file.content, type: file.type };
}

function initial(name: string): Picture {
  const hue = [...name].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) % 360, 7);
  return drawing(`hsl(${hue} 45% 42%)`, name.charAt(0).toUpperCase());
}

/** One or two letters or digits on a plain square. */
export const drawing = (colour: string, text: string) =>
  square(
    colour,
    `<text x="64" y="66" font-family="sans-serif" font-size="64" fill="#fff" text-anchor="middle" \
dominant-baseline="central">${text}</text>`,
  );

/** White lines on a plain square of 128 by 128. Unlike letters, they look the same on every machine. */
export const sketch = (colour: string, lines: string) =>
  square(colour, `<path d="${lines}" fill="none" stroke="#fff" stroke-width="7" stroke-linejoin="round"/>`);

const square = (colour: string, content: string): Picture => ({
  content: `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 128 128" width="128" height="128">\
<rect width="128" height="128" fill="${colour}"/>${content}</svg>`,
  type: 'image/svg+xml',
});
