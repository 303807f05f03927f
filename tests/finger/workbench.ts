/*
 * Fills the chat server over its API, as ann, bob and cleo, with the posts, the call and the teams
 * that the steps in WAYS tap by name. Ann opens the channels and adds bob, who then writes in
 * them. The id of the post Ready ties the parts together: a reply, a reaction and a link in
 * Exhibits refer to it, so it is posted before them.
 */
import { PREFIX } from '@server/call/voice_call';
import * as texts from '@server/seed/showroom_texts';
import { PlainClient } from '@server/testing/plain_client';
import type { ApiChannel } from '@/types/channel';
import type { ApiTeam } from '@/types/team';

/** Adds what the ways to the screens need: short channels whose posts are all in sight, and further teams. */
export async function setUpWorkbench(url: string) {
  const signIn = (name: string) => PlainClient.signIn(url, name);
  const [ann, bob, cleo] = await Promise.all([signIn('ann'), signIn('bob'), signIn('cleo')]);
  const team = await ann.ask<ApiTeam>('GET', '/teams/name/harbour');
  const open = async (display_name: string) => {
    const about = { team_id: team.id, name: display_name.toLowerCase(), display_name, type: 'O' };
    const { id } = await ann.ask<ApiChannel>('POST', '/channels', about);
    await ann.ask('POST', `/channels/${id}/members`, { user_id: bob.id });
    return id;
  };

  const workbench = await open('Workbench');
  const ready = await bob.post(workbench, 'Ready');
  await bob.post(workbench, 'Nearly', { root_id: ready.id });
  await ann.ask('POST', '/reactions', { user_id: ann.id, post_id: ready.id, emoji_name: '+1' });
  // The app is used as ann, and the way to EditPost needs a post of her own.
  await ann.post(workbench, 'Mine');
  await bob.post(workbench, 'Seen?', { metadata: { priority: { priority: '', requested_ack: true } } });

  const bridge = await open('Bridge');
  // The join goes over bob's socket, so that is connected first. The way to Call then finds him
  // there.
  await bob.connect();
  bob.send(JSON.stringify({ action: `${PREFIX}join`, data: { channelID: bridge } }));

  const exhibits = await open('Exhibits');
  for (const text of [texts.FORMULAS, texts.BIG_TABLE, texts.CODE]) await bob.post(exhibits, text);
  await bob.post(exhibits, `${url}/harbour/pl/${ready.id}`);

  const lighthouse = await ann.ask<ApiTeam>('GET', '/teams/name/lighthouse');
  for (const { id } of [ann, bob, cleo]) {
    await ann.ask('POST', `/teams/${lighthouse.id}/members`, { team_id: lighthouse.id, user_id: id });
  }
  const timezone = { useAutomaticTimezone: 'false', automaticTimezone: '', manualTimezone: 'Europe/Berlin' };
  await ann.ask('PUT', '/users/me/patch', { timezone });
  // Cleo makes this team and ann isn't added, which leaves her one to join by way of add_team.
  await cleo.ask('POST', '/teams', { name: 'ferry', display_name: 'Ferry', type: 'O', allow_open_invite: true });
}
