/** Fetches and changes the details of a user's profile: picture, custom attributes and memberships. */
import { attempt } from '@/actions/attempt';
import { updateLocalUser } from '@/actions/local/user';
import { refusalOf } from '@/client/rest/client_error';
import type { UserModel } from '@/database/models/user';
import { getCurrentUserId } from '@/database/queries/system';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import type { ApiUser } from '@/types/user';
import { getLastPictureUpdate } from '@/utils/user/user';
import { ensureString, fieldsOf, isStringArray } from '@/utils/values';

/**
 * One field of the profile together with what the user has put in it. `fetchCustomAttributes`
 * joins the two from separate answers of the server.
 */
export interface CustomAttribute {
  id: string;
  name: string;
  /** "" if the user hasn't filled it in. */
  value: string;
  /**
   * Undefined if the field carries no `attrs`. The record isn't sorted by it, so whoever shows the
   * attributes has to do that.
   */
  sort_order?: number;
}

/** Attributes by the id of their field. */
export type CustomAttributes = Record<string, CustomAttribute>;

/** The path of a profile picture on the server, or "" for an unknown server. */
export const buildProfileImageUrl = (serverUrl: string, userId: string, lastPictureUpdate = 0): string =>
  NetworkManagerSingleton.clients[serverUrl]?.getProfilePictureUrl(userId, lastPictureUpdate) ?? '';

/**
 * Takes the time of the last change from the user, so that the URL belongs to the current picture.
 * Gives "" for an unknown server, like `buildProfileImageUrl`.
 */
export const buildProfileImageUrlFromUser = (serverUrl: string, user: UserModel | ApiUser): string =>
  buildProfileImageUrl(serverUrl, user.id, getLastPictureUpdate(user));

/** Uploads a file from the device as the current user's picture. */
export const uploadUserProfileImage = (serverUrl: string, localPath: string) =>
  attempt('error on uploadUserProfileImage', serverUrl, async ({ client, database }) => {
    const userId = await getCurrentUserId(database);
    // Without a stored current user there is no route to upload to: nothing is sent, and the
    // result has no `error`.
    if (!userId) return {};
    const url = `${client.getUserRoute(userId)}/image`;
    const options = { skipBytes: 0, method: 'POST', multipart: { fileKey: 'image' } };
    // The file is sent as one multipart form from its first byte, under the key `image`.
    const response = await client.apiClient.upload(url, localPath, options);
    // A refused upload arrives here as a response rather than as an exception. It has to be thrown
    // for `attempt` to return it as `error`; otherwise the caller would take it for a success.
    if (!response.ok || response.isUnreadable) throw refusalOf(serverUrl, url, response);
    return {};
  });

/** Removes the current user's own picture. */
export const setDefaultProfileImage = (serverUrl: string, userId: string) =>
  attempt('error on setDefaultProfileImage', serverUrl, async ({ client }) => {
    await client.setDefaultProfileImage(userId);
    // Runs only once the server has agreed, so a refusal leaves the stored user as it was. This
    // update takes no user id, so `userId` has to be the current user's.
    await updateLocalUser(serverUrl, { last_picture_update: Date.now() });
    return {};
  });

/** Fetches a user's custom attributes. `filterEmpty` leaves out empty ones. */
export async function fetchCustomAttributes(
  serverUrl: string,
  userId: string,
  { filterEmpty = false }: { filterEmpty?: boolean } = {},
): Promise<{ attributes: CustomAttributes; error?: Error }> {
  const { error, attributes } = await attempt('error on fetchCustomAttributes', serverUrl, async ({ client }) => {
    // Neither request needs the other's answer, so they run side by side. If one fails, the whole
    // fetch fails.
    const [fields, values] = await Promise.all([
      client.getCustomProfileAttributeFields(),
      client.getCustomProfileAttributeValues(userId),
    ]);
    // The fields lead, not the values: a field without a value still gets an attribute. Fields `a`
    // and `b` with the values `{ a: 'x' }` give "x" for `a` and "" for `b`, while a value whose
    // field is gone is dropped.
    const all = fields.map(
      ({ id, name, attrs }): CustomAttribute => ({
        id,
        name: ensureString(name),
        value: ensureString(fieldsOf(values)[id]),
        sort_order: attrs?.sort_order,
      }),
    );
    const shown = all.filter(({ value }) => value || !filterEmpty);
    return { attributes: Object.fromEntries(shown.map((attribute) => [attribute.id, attribute])) };
  });
  // `attributes` is there on failure too, as an empty record, so callers can read it without
  // checking `error` first.
  return error ? { attributes: {}, error } : { attributes };
}

/** Saves the current user's custom attributes. */
export async function updateCustomAttributes(
  serverUrl: string,
  attributes: CustomAttributes,
): Promise<{ success: boolean; error?: Error }> {
  const { error } = await attempt('error on updateCustomAttributes', serverUrl, async ({ client }) => {
    // Only the values are sent, by the keys of the record; names and sort orders stay behind. `{
    // f1: { id: 'f1', name: 'Title', value: 'Cook' } }` becomes `{ f1: 'Cook' }`.
    const values = Object.entries(attributes).map(([id, { value }]) => [id, value]);
    await client.updateCustomProfileAttributeValues(Object.fromEntries(values));
    return {};
  });
  return error ? { success: false, error } : { success: true };
}

/**
 * Fetches a user's membership of a team and, if `channelId` is given, of a channel, and stores
 * what it got in one write.
 */
export const fetchTeamAndChannelMembership = (
  serverUrl: string,
  userId: string,
  { teamId, channelId }: { teamId: string; channelId?: string },
) =>
  attempt('error on fetchTeamAndChannelMembership', serverUrl, async ({ client, operator }) => {
    // Nothing is stored unless both requests succeed, so a failing channel request also keeps the
    // team membership out of the database.
    const [teamMember, channelMember] = await Promise.all([
      client.getTeamMember(teamId, userId),
      channelId ? client.getChannelMember(channelId, userId) : undefined,
    ]);
    const channelMemberships = channelMember ? [channelMember] : [];
    // The handlers only prepare their records here; `batchRecords` below writes them. Without a
    // channel, the empty list vanishes in `flat()`.
    const models = await Promise.all([
      operator.handleTeamMemberships({ teamMemberships: [teamMember], prepareRecordsOnly: true }),
      channelMember ? operator.handleChannelMembership({ channelMemberships, prepareRecordsOnly: true }) : [],
    ]);
    await operator.batchRecords(models.flat(), 'fetchTeamAndChannelMembership');
    return {};
  });

/** Fetches the names of the time zones that the server knows. Resolves to an empty list on failure. */
export async function getAllSupportedTimezones(serverUrl: string): Promise<string[]> {
  // When the attempt fails, its result has no `zones`, and the default takes their place.
  const { zones = [] } = await attempt('error on getAllSupportedTimezones', serverUrl, async ({ client }) => ({
    zones: await client.getTimezones(),
  }));
  // The answer is checked while running, as its declared type proves nothing about what the server
  // sent.
  return isStringArray(zones) ? zones : [];
}
